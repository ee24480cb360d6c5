/*
 * Two parameters become constant output levels, so the sound itself tells what automation or
 * modulation made of them. The constructor describes the parameters and registers the public
 * signals, envelopes and curves as special items by address, and a counter or a callback records
 * what the effect is asked to do. The adapter class makes the effect through its static entry
 * function and hands it back to a test as its own type.
 */
#pragma once

#include "audio/adapter/effect_adapter.h"
#include "base/dsp/envelopes/adsr.h"
#include "base/dsp/generator/signal_generator.h"

// An effect that shows what is done to it: it writes its parameter "A" to the left output and "B" to the right one, and
// has a special item of every kind.
class ProbeEffect : public YAudioEffectPlugin {
public:
    ProbeEffect() {
        for (int32_t i = 0; i < 2; ++i) {
            const YString name(i == 0 ? u'A' : u'B');
            parameters_[i].SetFloat(name, name, "", 0, 1, 0.5, "", &kYPercentText);
            parameters_[i].flags |= kYParameterInterpolated;
        }
        info_.descriptions = parameters_;
        info_.description_count = 2;
        curve.AddBoundaryPoints(0, 1);
        // Begin plus one needs a point to be there, so the boundary points come first. The graph
        // is copied after this and starts with the middle point, too.
        curve.points.insert(curve.points.begin() + 1, {.x = 0.5, .y = 0.5});
        graph = curve;
        // The items hold addresses of members, and the one for the graph holds this object itself,
        // so the effect has to stay where it was built.
        const auto add = [this](const YString& name, auto object) {
            info_.special_items.push_back({.object = object, .key = name, .name = name, .order_key = 1});
        };
        add("Wave", YSpecialItem::Generator{&wave});
        add("Tone", YSpecialItem::Generator{&tone, true});
        add("Amp", YSpecialItem::ADSR{&amp});
        add("Filter", YSpecialItem::ADSR{&filter, true});
        add("Curve", YSpecialItem::Envelope{&curve});
        add("Graph", YSpecialItem::Envelope{&graph, [this] { ++graph_changes; }});
    }

    static int64_t Interface(void* object, int64_t operation, YArgumentSet* arguments) {
        return YCallEffect<ProbeEffect>(object, operation, arguments);
    }

    int32_t Prepare(int32_t channels, double) override {
        channels_ = channels;
        return 0;
    }
    // Channels 0 and 2 get A, 1 and 3 get B. A value is read once for a channel in each call, so a
    // change within a block shows only if the caller splits the block into pieces.
    void ProcessBlock(const YTimingRecord*, float**, float** outputs, int32_t count) override {
        ++pieces;
        wave.Update();
        tone.Update();
        for (int32_t c = 0; c < channels_; ++c) {
            std::fill_n(outputs[c], count, static_cast<float>(parameters_[c % 2].GetEffectiveValue()));
        }
    }

    void StoreSettings(const YStoreContext& context) override {
        // An empty function would throw when called, so a test that sets none is left alone.
        if (context.store && while_saving) while_saving();
    }

    // The item is in the list before the request goes out, so that whoever answers it finds the
    // item there.
    void AddDynamicItem() {
        info_.dynamic_special_items.push_back(
            {.object = YSpecialItem::Generator{&late, true}, .key = "Late", .name = "Late"});
        Request(YRequest::CreateDynamicParameters);
    }

    YSignalGenerator wave, tone, late;
    YADSR amp, filter;
    YEnvelope curve, graph;
    int32_t pieces = 0, graph_changes = 0;
    std::function<void()> while_saving;  // called once its parameters are in the project

private:
    YParameterInfo parameters_[2];
    int32_t channels_ = 0;
};

// The real adapter around it, with all that the library has.
class ProbePlugin : public YAudioEffectPluginToAudioPluginAdapter {
public:
    ProbePlugin()
        : YAudioEffectPluginToAudioPluginAdapter(ProbeEffect::Interface, "ModulationProbe", "ModulationProbe",
                                                 {.modulators = 4,
                                                  .multi_parameters = 4,
                                                  .controllers = 4,
                                                  .note_controllers = 4,
                                                  .arpeggiator = true,
                                                  .presets = true}) {}

    // The cast holds because the constructor passes the entry function of this very class.
    ProbeEffect& Probe() { return static_cast<ProbeEffect&>(Effect()); }
};
