#include "editor/modulation/multi/multi_parameter_control.h"

#include "audio/modulation/multi/multi_parameter.h"
#include "base/values/number.h"
#include "editor/panels/model_controls.h"

namespace {

class MultiParameterValue final : public YValueNumber<double> {
public:
    explicit MultiParameterValue(YMultiParameter& multi)
        : YValueNumber(0.0, 0, 1),
          multi_(multi),
          variable_([&multi] { return multi.GetValue(); }, [&multi](double value) { multi.SetValue(value); }) {
        Bind(&variable_);
    }

    bool SetDefault() override { return SetValue(multi_.GetOptions().DefaultValue); }
    const YCharFilter& GetCharFilter() const override { return YCharFilter::ValueFilter; }

private:
    YString Format(double value) const override { return multi_.FormatValue(value); }
    bool FromText(const YString& text) override {
        const std::optional<double> value = multi_.ParseValue(text);
        return value && SetValue(*value);
    }

    YMultiParameter& multi_;
    YModelVariable variable_;
};

}  // namespace

std::unique_ptr<YValueNumber<double>> YMakeMultiParameterValue(YMultiParameter& multi) {
    return std::make_unique<MultiParameterValue>(multi);
}
