#include <gmock/gmock.h>

#include <typeindex>

#include "base/core/exception.h"
#include "editor/shell/services_test.h"
#include "editor/shell/xml_vocabulary.h"
#include "ui/controls/values/control_value.h"
#include "ui/controls/values/xml_values.h"
#include "ui/gui/layout/layouts.h"

namespace {

using XmlLoading = ServicesTest;

TEST_F(XmlLoading, OneDocumentBuildsEveryElement) {
    std::string layouts, controls;
    for (const YXmlElement& element : YXmlVocabulary()) {
        const std::string name = element.name;
        if (element.make_layout) {
            layouts += "<panel id='" + name + "'><" + name + "/></panel>";
        } else {
            controls += "<" + name + " id='" + name + "'/>";
        }
    }
    YWindow window(nullptr, "All", "All");
    Load(window,
         "<window><grid columns='6'>" + controls + "</grid>" + layouts + "<unknown><button/></unknown></window>");

    ASSERT_EQ(YXmlVocabulary().size(), 43u);
    ASSERT_EQ(window.Children().size(), YXmlVocabulary().size());
    std::set<std::type_index> kinds;
    for (const YControl* child : window.Children()) {
        const YObject* made = child->GetPlacingLayout() ? static_cast<const YObject*>(nullptr) : child->LastLayout();
        kinds.insert(made ? std::type_index(typeid(*made)) : std::type_index(typeid(*child)));
    }
    EXPECT_EQ(kinds.size(), YXmlVocabulary().size() - 1) << "only panel and container are one class";

    Open(window);
    // The disk answers late.
    for (const YString& id : {YString("directorytree"), YString("fileselector")}) Find(id).SetVisible(false);
    EXPECT_TRUE(IsFullyPainted(window));
    Screenshot("elements");
}

TEST_F(XmlLoading, EachSwitchSetsItsOwnFlagAndNoOther) {
    using F = YControlFlags;
    // clang-format off
    const std::pair<std::string, bool F::*> kSwitches[] = {
        {"tabstop", &F::tab_stop},                        {"autodetectminimalsize", &F::auto_detect_minimal_size},
        {"overlaycontrol", &F::overlay},                  {"adaptsize", &F::adapt_size},
        {"plastic", &F::plastic},                         {"plasticadaptsize", &F::plastic_adapt_size},
        {"collapsable", &F::collapsable},                 {"layoutsaveratio", &F::layout_save_ratio},
        {"useparenthelp", &F::use_parent_help},           {"closeonescape", &F::close_on_escape},
        {"movetoscreencenter", &F::move_to_screen_center}, {"autosavestate", &F::auto_save_state},
        {"savewindowpos", &F::save_window_position},      {"savewindowsize", &F::save_window_size},
        {"enablesavestate", &F::enable_save_state},       {"savesubcontrolstate", &F::save_sub_control_state},
    };
    // clang-format on
    YWindow window(nullptr, "Flags", "Flags");
    for (const auto& [name, flag] : kSwitches) {
        YControl& control = window.Add<YControl>();
        const F before = control.flags;
        Load(control, "<control " + name + (before.*flag ? "='256'/>" : "='2'/>"));  // the lowest byte counts
        for (const auto& [other_name, other] : kSwitches) {
            EXPECT_EQ(control.flags.*other != before.*other, other == flag) << name << " and " << other_name;
        }
    }
}

TEST_F(XmlLoading, SizesNamesAndTextsReachTheControl) {
    YWindow window(nullptr, "Sizes", "Sizes");
    YControl& control = window.Add<YControl>();
    Load(control,
         "<control ID='Mine' visible='0' enabled='0' controltype='Knob' font='large2' posx='-12' posy='12px' sizex='3' "
         "sizey='4' minclientsizex='5' minclientsizey='6' layoutratiox='7' layoutratioy='+8' layoutborderx='9' "
         "layoutbordery='10' layoutplacement='right,top' captiontype='large' caption='Title' help='Help'/>");
    EXPECT_EQ((control.GetID() + control.GetCaptionText() + control.GetHelp()).UTF8(), "MineTitleHelp");
    EXPECT_FALSE(control.HasVisibleFlag() || control.HasEnabledFlag());
    EXPECT_EQ(control.GetControlType(), YControlType::Knob);
    EXPECT_EQ(control.font, YStdFont::Large2);
    EXPECT_EQ(control.GetCaptionType(), YCaptionType::Large);
    EXPECT_EQ(control.layout_placement, YParseAlignment("right,top"));
    EXPECT_EQ(control.position, (YPoint{-12, 12}));
    EXPECT_THAT(
        (std::array{control.GetSize(), control.minimal_client_size, control.layout_ratio, control.layout_border}),
        testing::ElementsAre(YSize{3, 4}, YSize{5, 6}, YSize{7, 0}, YSize{9, 10}));
    EXPECT_THROW(Load(control, "<control layoutplacement='middle'/>"), YException);
}

TEST_F(XmlLoading, WhatFollowsANestedLayoutGoesIntoIt) {
    YWindow window(nullptr, "Nested", "Nested");
    Load(window,
         "<window><vertical><BUTTON/><horizontal><static/></horizontal><edit/><panel clientlayout='1'/></vertical>"
         "<button/></window>");
    const auto children = window.Children();
    ASSERT_EQ(children.size(), 5u);
    EXPECT_NE(children[0]->GetPlacingLayout(), window.LastLayout());
    EXPECT_THAT(window.LastLayout()->Controls(), testing::ElementsAre(children[1], children[2]));
    EXPECT_EQ(window.GetClientControl(), children[3]);
    EXPECT_EQ(children[4]->GetPlacingLayout(), nullptr);
}

TEST_F(XmlLoading, EveryValueTypeHasItsRangeOrItsNames) {
    // clang-format off
    const struct { const char* type; double position; int items; } kCases[] = {
        {"int", 0, 101}, {"INT32", 0, 101}, {"int64", 0, 101}, {"int16", 0, 101}, {"float", 0, 0}, {"double", 0, 0},
        {"stepdouble", 0, 0}, {"percents", 0, 0}, {"signalgeneratorshape", 1 / 3., 0}, {"frequency", 0.5663, 0},
        {"frequencylog", 0.2330, 0}, {"frequencylinear", 0.0490, 0}, {"volume", 1, 0}, {"panorama", 0.5, 0},
        {"pitch", 0.2, 0}, {"timems", 1, 0}, {"stdicon", 0, 145}, {"stdbitmap", 0, 5}, {"stdcursor", 0, 14},
        {"stdfont", 0, 8}, {"stdcolor", 0, 5}, {"horizontalobjectlayout", 0, 3}, {"verticalobjectlayout", 0, 3},
        {"language", 0, 142}, {"country", 0, 241}, {"threadpriority", 0, 7}, {"controltype", 0, 22},
        {"captiontype", 0, 4}, {"modalvalue", 0, 5}, {"checkboxstate", 0, 3},
    };
    // clang-format on
    std::string xml;
    for (const auto& row : kCases) xml += std::string("<tracker><value type='") + row.type + "'/></tracker>";
    YWindow window(nullptr, "Values", "Values");
    Load(window, "<window>" + xml + "</window>");

    for (size_t i = 0; i < std::size(kCases); ++i) {
        SCOPED_TRACE(kCases[i].type);
        const YValue* value = dynamic_cast<YControlValue&>(*window.Children()[i]).GetValue();
        ASSERT_TRUE(value);
        EXPECT_NEAR(value->GetNormalized(), kCases[i].position, 1e-3);
        EXPECT_EQ(value->GetItemCount(), kCases[i].items);
    }

    YXMLItem element("value");
    EXPECT_THROW(YCreateValueFromXml(element), YException);
    element.SetAttribute("type", "colour");
    EXPECT_FALSE(YCreateValueFromXml(element));
}

}  // namespace
