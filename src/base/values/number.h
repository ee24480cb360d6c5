#pragma once

#include <cstdint>

#include "base/values/binding.h"
#include "base/values/value.h"

// A number in a range. T is double, float, int32_t, int64_t or int16_t; integers have their numbers as items.
template <typename T>
class YValueNumber : public YValue {
public:
    // Brings the variable into the range and takes what it is then as the default.
    YValueNumber(YValueBinding<T> variable, T from, T to);

    T GetValue() const { return variable_.Get(); }
    void Bind(YValueBinding<T> variable) { variable_ = variable; }  // the range and the default stay

    YString GetText() const override;
    void SetText(const YString& text) override { SetValue(ReadNumber(text)); }
    bool SetDefault() override { return SetValue(default_value); }
    bool Store(YXMLItem& item) const override;
    void LoadDefinition(YXMLItem& item) override;

    const YCharFilter& GetCharFilter() const override;
    void Validate() override { SetValue(GetValue()); }
    bool StepBy(int steps) override;
    bool StepWithAcceleration(int steps, int level) override;
    double GetNormalized() const override;
    bool SetNormalized(double position) override { return SetValue(GetValueAt(position)); }
    YValueContent GetContentAt(double position) const override { return ToContent(Format(GetValueAt(position))); }
    int GetItemCount() const override;

    // The constructor derives the steps from the range; owners may change all of these.
    T minimum, maximum;
    T default_value;
    T fine_step;
    T coarse_step;           // the largest one that acceleration reaches
    YString format = "{0}";  // of the text, as the formatter and the scanner take it

protected:
    // Numbers on their way into the range: they may be too large for a T.
    using Wide = std::conditional_t<std::is_integral_v<T>, int64_t, double>;

    bool SetValue(Wide value);
    virtual Wide Limit(Wide value) const;
    virtual YString Format(Wide value) const;

    YString ToText() const override { return Format(GetValue()); }
    bool FromText(const YString& text) override;

private:
    static Wide ReadNumber(const YString& text);
    Wide GetValueAt(double position) const;

    YValueBinding<T> variable_;
};
