#pragma once

#include <span>

#include "base/core/text/name_index.h"
#include "base/values/binding.h"
#include "base/values/value.h"

// A choice among names: the variable holds the index of one. Documents hold the name itself, so that lists may grow.
// The names are not copied and outlive the value.
class YValueList : public YValue {
public:
    YValueList(YValueBinding<int32_t> index, std::span<const YString> names);

    YString GetText() const override { return ToText(); }
    void SetText(const YString& text) override { FromText(text); }
    bool SetDefault() override { return SetIndex(default_index); }

    void Validate() override { SetIndex(index_.Get()); }
    bool StepBy(int steps) override { return SetIndex(int64_t{index_.Get()} + steps); }
    bool StepWithAcceleration(int steps, int) override { return StepBy(steps); }
    double GetNormalized() const override;
    bool SetNormalized(double position) override { return SetIndex(GetIndexAt(position)); }
    YValueContent GetContentAt(double position) const override { return GetContentOf(GetIndexAt(position)); }
    int GetItemCount() const override { return static_cast<int>(names_.size()); }

    int32_t default_index;

protected:
    YString ToText() const override { return GetNameOf(index_.Get()); }
    bool FromText(const YString& text) override;
    virtual YValueContent GetContentOf(int32_t index) const { return ToContent(GetNameOf(index)); }

    int32_t GetIndex() const { return index_.Get(); }

    int32_t unknown_index_ = -1;  // chosen by a text that is none of the names; -1: the value stays

private:
    bool SetIndex(int64_t index);
    int32_t GetIndexAt(double position) const;
    YString GetNameOf(int32_t index) const;

    std::span<const YString> names_;
    YValueBinding<int32_t> index_;
};

// Shows something better than the bare names: icons, colours, fonts. One content for each name.
class YValueContentList : public YValueList {
public:
    YValueContentList(YValueBinding<int32_t> index, std::span<const YString> names,
                      std::span<const YValueContent> contents)
        : YValueList(index, names), contents_(contents) {}

    YValueContent GetContent() const override { return GetContentOf(GetIndex()); }

protected:
    YValueContent GetContentOf(int32_t index) const override;

private:
    std::span<const YValueContent> contents_;
};

// An enumeration by the names that stand beside it:
//
//     YValueEnum window(&settings.WindowType, kYSignalWindowNames);
class YValueEnum : public YValueList {
public:
    template <size_t N>
    YValueEnum(YValueBinding<int32_t> index, const YEnumNameIndex<N>& names, int32_t unknown_index = 0)
        : YValueList(index, names.Names()) {
        unknown_index_ = unknown_index;
    }

    void LoadDefinition(YXMLItem& item) override;
};

enum class YHorizontalObjectLayout : int32_t { Left, Center, Right };
inline constexpr YEnumNameIndex kYHorizontalObjectLayoutNames("Left", "Center", "Right");
