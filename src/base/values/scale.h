#pragma once

#include <cmath>
#include <memory>

#include "base/values/value.h"

// Bends the scale of another value, so that a knob has more of its way for the low end. All else is that value's.
template <int Power>
class YValueScalePower : public YValue {
public:
    explicit YValueScalePower(std::unique_ptr<YValue> value) : value_(std::move(value)) {}

    bool StepBy(int steps) override { return StepAlongScale(steps); }
    double GetNormalized() const override { return std::pow(value_->GetNormalized(), 1.0 / Power); }
    bool SetNormalized(double position) override { return value_->SetNormalized(Bend(position)); }
    YValueContent GetContentAt(double position) const override { return value_->GetContentAt(Bend(position)); }

    YString GetText() const override { return value_->GetText(); }
    void SetText(const YString& text) override { value_->SetText(text); }
    bool SetDefault() override { return value_->SetDefault(); }
    bool Store(YXMLItem& item) const override { return value_->Store(item); }
    void Load(YXMLItem& item) override { value_->Load(item); }
    void LoadDefinition(YXMLItem& item) override { value_->LoadDefinition(item); }
    const YCharFilter& GetCharFilter() const override { return value_->GetCharFilter(); }
    void Validate() override { value_->Validate(); }
    bool StepWithAcceleration(int steps, int level) override { return value_->StepWithAcceleration(steps, level); }
    int GetItemCount() const override { return value_->GetItemCount(); }
    int GetItemIndex() const override { return value_->GetItemIndex(); }
    YValueContent GetItemContent(int index) const override { return value_->GetItemContent(index); }
    bool SetItem(int index) override { return value_->SetItem(index); }

protected:
    YString ToText() const override { return value_->GetValueText(); }
    bool FromText(const YString& text) override { return value_->SetValueText(text); }

private:
    static double Bend(double position) { return std::pow(LimitPosition(position), Power); }

    std::unique_ptr<YValue> value_;
};

using YValueScaleSqr = YValueScalePower<2>;
