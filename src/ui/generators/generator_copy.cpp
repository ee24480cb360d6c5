/*
 * Lets an editor and a host change the same generator without undoing each other's work. It
 * compares three states: the playing generator, the shown copy, and the agreed settings of the
 * last exchange. Where shown and agreed differ, the editor made a change, and just that setting
 * goes to the playing generator; the rest is read back.
 */
#include "ui/generators/generator_copy.h"

#include <tuple>
#include <utility>

namespace {

// Calls `visit` with each setting of a record and the same one of the others; of a table, with each entry.
template <typename Record>
void VisitSettings(auto visit, Record& first, auto&... others) {
    if constexpr (requires { Record::AllSettings(); }) {
        const auto visit_member = [&](auto member) { VisitSettings(visit, first.*member, others.*member...); };
        std::apply([&](auto... members) { (visit_member(members), ...); }, Record::AllSettings());
    } else if constexpr (requires { std::tuple_size<Record>::value; }) {
        // Going entry by entry lets the editor change one entry of a table while the host changes
        // another.
        for (size_t i = 0; i < first.size(); ++i) VisitSettings(visit, first[i], others[i]...);
    } else {
        visit(first, others...);
    }
}

bool Differ(YSignalGeneratorSettings& one, YSignalGeneratorSettings& other) {
    bool differ = false;
    VisitSettings([&](const auto& a, const auto& b) { differ |= a != b; }, one, other);
    return differ;
}

bool HaveSameCurvesAndSwitches(const YSignalGeneratorSettings& one, const YSignalGeneratorSettings& other) {
    const auto curves_and_switches = [](const YSignalGeneratorSettings& s) {
        return std::tie(s.Envelope, s.StepBaseLowest, s.Operations.Transform, s.Operations.TransformEnable,
                        s.Operations.AmplitudeTransform, s.Operations.AmplitudeTransformEnable);
    };
    return curves_and_switches(one) == curves_and_switches(other);
}

}  // namespace

YGeneratorCopy::YGeneratorCopy(YSignalGenerator& playing) : playing_(playing), agreed_(playing.CopySettings()) {
    shown.AssignSettings(agreed_);
    shown.Actualise();
}

YGeneratorCopy::Changes YGeneratorCopy::Exchange() {
    Changes changes;
    if (detached_) return changes;
    const bool edited = Differ(shown, agreed_);
    if (edited) HandOver();

    agreed_ = playing_.CopySettings();
    changes.any = edited || Differ(shown, agreed_);
    // Compared after the handover, so the editor's own curve edits don't count, and before the
    // assignment below, which would make both sides equal.
    changes.replaced = !HaveSameCurvesAndSwitches(shown, agreed_);
    if (changes.any) {
        shown.AssignSettings(agreed_);
        shown.Actualise();
    }
    return changes;
}

// By swapping, so that nothing is allocated or freed under the lock.
void YGeneratorCopy::HandOver() {
    YSignalGeneratorSettings spare = shown;
    playing_.ChangeSettings(spare.MaxCurvePoints(), [&] {
        // With 0.2 agreed, 0.5 shown and 0.3 playing, 0.5 goes in; with 0.2 still shown, the
        // host's 0.3 stays.
        const auto take = [](auto& playing, auto& edited, const auto& agreed) {
            if (edited != agreed) std::swap(playing, edited);
        };
        VisitSettings(take, playing_, spare, agreed_);
    });
}

void YGeneratorCopy::SetDetached(bool detached) {
    // Makes the edits look agreed, so the next exchange overwrites them with the playing values.
    if (detached_ && !detached) agreed_ = shown;
    detached_ = detached;
}
