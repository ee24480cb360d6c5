// Shows every control in the built-in skin.
//
//     gallery [--zoom FACTOR] [--opengl] [PAGE]            one page after the other, as they are closed
//     gallery [--zoom FACTOR] [--opengl] --pictures DIR    saves each page and its menus as PNG files

#include <iostream>

#include "base/core/module.h"
#include "gallery/page_window.h"
#include "ui/controls/menus/menu.h"
#include "ui/controls/menus/menu_bar.h"
#include "ui/graphics/bitmap.h"
#include "ui/gui/windows.h"
#include "ui/styles/textured/textured_style.h"
#include "ui/windowing/window_system.h"

namespace {

struct Options {
    std::string page, pictures;
    double zoom = 1;
    bool opengl = false;
};

void SavePicture(YControl& window, const std::string& path) {
    YBitmap picture;
    window.GetScreenshot(picture);
    picture.SavePNGFile(YString::FromUTF8(path + ".png"));
}

void SavePictures(PageWindow& window, const std::string& path) {
    window.Show();
    SavePicture(window, path);
    for (YControl* control : window.GetClientControl()->Children()) {
        if (auto* bar = dynamic_cast<YMenuBar*>(control)) {
            YMenu& menu = *bar->GetItem(0).menu;
            menu.ShowModeless(&window);
            SavePicture(menu, path + "-menu");
            return menu.Cancel();
        }
    }
}

bool Run(const Options& options) {
    YWindows::CreateInstance({.make_style = YCreateStyle});
    YWindows::GPUEnabled = YWindows::GPUEnabledExpressly = options.opengl;
    if (!YWindows::Get().WindowSystem().HasDisplay()) return false;
    PageWindow::UseZoom(options.zoom);
    bool found = false;
    for (const Page& page : GalleryPages()) {
        if (!options.page.empty() && options.page != page.name) continue;
        found = true;
        PageWindow window(page);
        if (options.pictures.empty()) {
            window.ShowModal();
        } else {
            SavePictures(window, options.pictures + "/" + page.name);
        }
    }
    return found;
}

}  // namespace

int main(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string_view argument = arguments[i];
        if (argument == "--opengl") {
            options.opengl = true;
        } else if (argument == "--pictures" && i + 1 < count) {
            options.pictures = arguments[++i];
        } else if (argument == "--zoom" && i + 1 < count) {
            options.zoom = YString::Widen(arguments[++i]).ToDouble();
        } else {
            options.page = argument;
        }
    }
    const auto module = YGetModule();
    if (YGuiThread::Ask([&] { return Run(options); })) return 0;
    std::cerr << "There is no display, or no such page. The pages:";
    for (const Page& page : GalleryPages()) std::cerr << ' ' << page.name;
    std::cerr << '\n';
    return 1;
}
