#include <gmock/gmock.h>

#include "base/streams/memory_stream.h"
#include "base/streams/xml/xml_item.h"
#include "support/screen/screen_test.h"
#include "ui/gui/layout/layouts.h"

namespace {

// Without a frame. As a plastic control it covers 1200 pixels.
struct Box : YControl {
    explicit Box(YControl* parent) : YControl(parent) { SetControlType(YControlType::NoBackground); }
    YAdaptSizeFlags GetAdaptSizeFlags() override { return kYAdaptBoth; }
    int32_t ComputePlasticSize(YPlastic, int32_t given) override { return 1200 / std::max(given, 1); }
};

template <typename Layout>
YLayout& Make(YControl& owner) {
    return owner.AddLayout<Layout>();
}

constexpr YXmlElement kElements[] = {
    {"c", [](YControl& parent) -> YControl& { return parent.Add<Box>(); }},
    {"left", nullptr, Make<YLayoutLeft>},
    {"right", nullptr, Make<YLayoutRight>},
    {"top", nullptr, Make<YLayoutTop>},
    {"bottom", nullptr, Make<YLayoutBottom>},
    {"horizontal", nullptr, Make<YLayoutHorizontal>},
    {"vertical", nullptr, Make<YLayoutVertical>},
    {"overlay", nullptr, Make<YLayoutSwitch>},
    {"occupyborder", nullptr, Make<YLayoutOccupyBorder>},
    {"corner", nullptr, Make<YLayoutCorner>},
    {"grid", nullptr, Make<YLayoutGrid>},
};

// The spacing is 4 everywhere.
class Layouts : public ScreenTest {
protected:
    Layouts() : ScreenTest({.elements = kElements}) { window.flags.auto_save_state = false; }

    // In the description "W=30 H=10" is a control's least size, and "fixed" takes its ratios away.
    YControl& Build(const std::string& description) {
        YString text = YString::Widen("<c>" + description + "</c>");
        text.Replace(" W=", " minclientsizex=");
        text.Replace(" H=", " minclientsizey=");
        text.Replace(" fixed", " layoutratiox=0 layoutratioy=0");
        text.Replace("'", "\"");
        const std::string bytes = text.Narrow();
        YMemoryStream stream(bytes);
        YXMLItem element;
        element.LoadFromStream(stream);
        window.DeleteAllChildren();
        YControl& area = window.Add<Box>();
        area.LoadFromXml(element);
        Open(window);
        area.ComputeMinimalSizes();
        return area;
    }
    static std::string Places(YControl& area) {
        area.StoreSize({200, 101});
        area.Actualise();
        std::ostringstream places;
        for (const YControl* child : area.Children()) {
            const YRect rect = child->GetRect();
            if (child->HasVisibleFlag()) {
                places << '[' << rect.left << ',' << rect.top << ' ' << rect.Width() << 'x' << rect.Height() << ']';
            }
        }
        return places.str();
    }

    YWindow window{nullptr, "Window", "Layouts"};
};

}  // namespace

TEST_F(Layouts, MeasureAndPlaceAsWorkedOutByHand) {
    const struct {
        const char* description;
        YSize least;
        const char* places;  // in 200 x 101
    } cases[] = {
        {"<left><c W=30 H=10 /><c W=20 H=15 /></left>", {30, 34}, "[0,0 30x48][0,52 30x49]"},
        {"<right><c W=30 H=10 fixed space=6 /><c W=20 H=15 fixed layoutplacement='right,top' /></right><c W=5 H=5 "
         "clientlayout=1 layoutborderx=2 />",
         {43, 35},
         "[170,0 30x10][180,20 20x15][2,0 162x101]"},
        {"<top><c visible=0 W=9 H=9 /></top><bottom><c W=10 H=10 layoutratiox=300 /><c W=10 H=20 /></bottom>",
         {44, 20},
         "[0,81 147x20][151,81 49x20]"},
        {"<top><c plastic=1 /></top><c clientlayout=1 />", {0, 1204}, "[0,0 200x6][0,10 200x91]"},
        {"<horizontal layoutspace=6><c W=10 H=10 fixed layoutplacement='center,center' /><c W=10 H=30 /></horizontal>",
         {30, 40},
         "[0,45 10x10][20,0 180x101]"},
        {"<vertical><c H=50 collapsed=1 caption='Folded' /><c H=10 /></vertical>",
         {4, 34},
         "[0,0 200x20][0,24 200x77]"},
        {"<occupyborder x1=1 y1=2 x2=3 y2=4 /><c W=10 H=10 clientlayout=1 />", {14, 16}, "[1,2 196x95]"},
        {"<overlay><c W=50 H=5 visible=0 /><c W=10 H=20 /></overlay>", {50, 20}, "[0,0 200x101]"},
        {"<corner><c target='right' W=10 /><c target='bottom' H=8 /><c target='corner3' W=16 H=5 /></corner><c "
         "clientlayout=1 W=20 H=20 />",
         {40, 36},
         "[184,0 16x85][0,89 180x12][184,89 16x12][0,0 180x85]"},
        {"<grid columns=2><c W=30 H=10 fixed /><c W=10 H=20 /><c W=40 H=10 fixed /><c visible=0 /><c hspan=2 W=100 "
         "H=10 /></grid>",
         {104, 48},
         "[0,5 30x10][44,0 156x20][0,24 40x10][0,38 200x10]"},
        {"<grid verticalfill=1><c H=10 fixed W=5 /><c H=10 /><c H=10 layoutratioy=200 /></grid>",
         {5, 38},
         "[0,0 5x10][0,14 200x27][0,45 200x56]"},
        {"<grid columns=3><c W=10 H=10 fixed vspan=2 layoutplacement='left,bottom' /><c W=10 H=10 fixed /><c W=10 H=10 "
         "fixed /><c visible=0 fixed /><c hspan=2 W=31 H=10 fixed /></grid>",
         {49, 24},
         "[0,14 10x10][14,0 10x10][34,0 10x10][14,14 31x10]"},
        {"<grid columns=4 columnspancount=2><c W=30 H=10 fixed /><c H=10 /><c H=10 /><c H=10 /></grid>",
         {72, 10},
         "[0,0 30x10][34,0 64x10][102,0 30x10][136,0 64x10]"},
        {"<horizontal><c W=10 H=10 layoutratiox=2147483647 /><c layoutratiox=2147483647 /><c W=10 layoutratiox=-5 "
         "/></horizontal>",
         {38, 14},
         "[0,0 91x101][95,0 91x101][190,0 10x101]"},
    };
    for (const auto& c : cases) {
        YControl& area = Build(c.description);
        EXPECT_EQ(std::pair(area.minimal_size.width, area.minimal_size.height),
                  std::pair(c.least.width, c.least.height))
            << c.description;
        EXPECT_EQ(Places(area), c.places) << c.description;
    }
}

TEST_F(Layouts, ForgetControlsThatAreDeletedAndGoOnFilling) {
    YControl& area = Build("");
    auto& corner = area.AddLayout<YLayoutCorner>();
    corner.SetCorner(YCorner::TopLeft, &area.Add<Box>());
    auto& pairs = area.AddLayout<YLayoutGrid>(2);
    for (int i = 0; i < 3; ++i) pairs.Add(area.Add<Box>());
    for (const int index : {3, 0}) area.DeleteChild(*area.Children()[index]);
    pairs.Add(area.Add<Box>());
    for (YControl* child : area.Children()) child->StoreSize({10, 10});
    EXPECT_EQ(Places(area), "[0,0 98x10][102,0 98x10][0,14 98x10]");
}

TEST_F(Layouts, AWrongDescriptionIsRefused) {
    for (const char* description : {"<occupyborder><c/></occupyborder>", "<corner><c/></corner>",
                                    "<corner><c target='middle'/></corner>", "<c layoutplacement='left, top'/>"}) {
        EXPECT_THROW(Build(description), YException) << description;
    }
}
