#include "ui/controls/values/xml_values.h"

#include "base/core/threads/thread.h"
#include "base/streams/xml/xml_item.h"
#include "base/values/choice.h"
#include "base/values/frequency.h"
#include "base/values/locale_names.h"
#include "base/values/unit_values.h"
#include "ui/gui/names.h"

namespace {

struct Range {
    double start = 0, from = 0, to = 100;
};

struct ValueType {
    const char* name;
    std::unique_ptr<YValue> (*make)(const Range&);
    Range range{};
};

template <typename Value>
std::unique_ptr<YValue> Number(const Range& range) {
    using T = decltype(Value::minimum);
    return std::make_unique<Value>(static_cast<T>(range.start), static_cast<T>(range.from), static_cast<T>(range.to));
}

template <const auto& kNames>
std::unique_ptr<YValue> Choice(const Range&) {
    if constexpr (requires { kNames.Index(); }) {
        return std::make_unique<YValueEnum>(0, kNames.Index());
    } else {
        return std::make_unique<YValueEnum>(0, kNames);
    }
}

// clang-format off
constexpr ValueType kValueTypes[] = {
    {"int",                    Number<YValueNumber<int32_t>>},
    {"int32",                  Number<YValueNumber<int32_t>>},
    {"int64",                  Number<YValueNumber<int64_t>>},
    {"int16",                  Number<YValueNumber<int16_t>>},
    {"float",                  Number<YValueNumber<float>>},
    {"double",                 Number<YValueNumber<double>>},
    {"stepdouble",             Number<YValueStepDouble>},
    {"percents",               Number<YValuePercents>,             {0, 0, 1}},
    {"signalgeneratorshape",   Number<YValueSignalGeneratorShape>, {5, 0, 15}},
    {"frequency",              Number<YValueFrequency>,            {1000, 20, 20000}},
    {"frequencylog",           Number<YValueFrequencyLog>,         {2, 1.3010299956639813, 4.301029995663981}},
    {"frequencylinear",        Number<YValueFrequencyLinear>,      {1000, 20, 20000}},
    {"volume",                 Number<YValueVolume>,               {1, 0, 1}},
    {"panorama",               Number<YValuePan>,                  {0, -1, 1}},
    {"pitch",                  Number<YValuePitch>,                {1, 0.25, 4}},
    {"timems",                 Number<YValueTimeMS>,               {1, 0, 1}},
    {"stdicon",                Choice<kYStdIconNames>},
    {"stdbitmap",              Choice<kYStdBitmapNames>},
    {"stdcursor",              Choice<kYStdCursorNames>},
    {"stdfont",                Choice<kYStdFontNames>},
    {"stdcolor",               Choice<kYStdColorNames>},
    {"horizontalobjectlayout", Choice<kYHorizontalObjectLayoutNames>},
    {"verticalobjectlayout",   Choice<kYVerticalObjectLayoutNames>},
    {"language",               Choice<kYLanguageNames>},
    {"country",                Choice<kYCountryNames>},
    {"threadpriority",         Choice<YThread::kPriorityNames>},
    {"controltype",            Choice<kYControlTypeNames>},
    {"captiontype",            Choice<kYCaptionTypeNames>},
    {"modalvalue",             Choice<kYModalValueNames>},
    {"checkboxstate",          Choice<kYCheckBoxStateNames>},
};
// clang-format on

}  // namespace

std::unique_ptr<YValue> YCreateValueFromXml(YXMLItem& element) {
    const YString name = element.GetRequiredAttribute("type");
    for (const ValueType& type : kValueTypes) {
        if (YCompareNoCase(YString::Widen(type.name), name) != 0) continue;
        std::unique_ptr<YValue> value = type.make(type.range);
        value->LoadDefinition(element);
        return value;
    }
    return nullptr;
}
