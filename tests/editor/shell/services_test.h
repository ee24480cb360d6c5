#pragma once

#include <fstream>

#include "base/core/module_identity.h"
#include "base/streams/memory_stream.h"
#include "base/streams/xml/xml_item.h"
#include "editor/shell/initialize_windows.h"
#include "editor/shell/style_commands.h"
#include "support/screen/screen_test.h"
#include "support/single_quotes.h"
#include "ui/graphics/bitmap.h"
#include "ui/gui/style_settings.h"

// The GUI as the plug-in sets it up, at its first start.
class ServicesTest : public ScreenTest {
protected:
    ServicesTest() : ScreenTest(YMakeWindowsServices()) {
        YSetProductIdentity(kIdentity);
        YLoadStyle(YWindows::Get(), &YDefaultStyleSettings());
    }
    ~ServicesTest() override {
        YWindows::DocumentationMode = YWindows::GenerateScreenshots = YWindows::GenerateDocumentation = false;
        YWindows::OfferStyleWizard = false;
    }

    static void Load(YControl& control, const std::string& xml) {
        const std::string document = Requoted(xml);
        YMemoryStream source(document);
        YXMLItem element;
        element.LoadFromStream(source);
        control.LoadFromXml(element);
    }

    static std::string Setting(const YString& name) {  // as it is in effect
        YXMLItem settings;
        YBuildStyleSettings(YWindows::Get(), settings);
        return settings.GetAttribute(name).UTF8();
    }

    static std::string Contents(const std::filesystem::path& file) {
        std::ifstream stream(file);
        return {std::istreambuf_iterator<char>(stream), {}};
    }

    static inline const YProductIdentity kIdentity{"Korvane Veltrim", "DocEffects"};
};
