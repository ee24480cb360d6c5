/*
 * Records what a library says when it describes itself, so that a host can look it up afterwards.
 * The registry hands itself out as the effect's descriptor, and a component hands itself out as
 * its property map, so the calls on those end up in one place. A component starts as a draft and
 * counts only once AddComponent has been called with it.
 */
#pragma once

#include <deque>
#include <map>

#include "audio/formats/aax/sdk.h"

// What a library has told an AAX host about itself.
struct AAXRegistry final : AAX_ICollection, AAX_IEffectDescriptor {
    struct Component final : AAX_IComponentDescriptor, AAX_IPropertyMap {
        void AddAudioIn(int32_t field) override { fields[field] = "in"; }
        void AddSideChainIn(int32_t field) override { fields[field] = "side-chain"; }
        void AddAudioOut(int32_t field) override { fields[field] = "out"; }
        // Only the name is kept; the field and the format are dropped.
        void AddAuxOutputStem(int32_t, AAX_EStemFormat, std::string_view name) override { stems.emplace_back(name); }
        void AddAudioBufferLength(int32_t field) override { fields[field] = "length"; }
        void AddDataInPort(int32_t field, uint32_t, PortType) override { fields[field] = "port"; }
        void AddPrivateData(int32_t field, uint32_t) override { fields[field] = "private"; }
        void AddMIDINode(int32_t field, NodeType type, std::string_view name, uint32_t channel_mask) override {
            nodes.emplace_back(name, channel_mask);
            fields[field] = type == NodeType::LocalInput ? "MIDI in" : "MIDI out";
        }
        // There is one map per component, which is why AddProcessProc_Native can ignore the map it
        // is given.
        AAX_IPropertyMap* NewPropertyMap() override { return this; }
        void AddProcessProc_Native(ProcessProc proc, AAX_IPropertyMap*) override { process = proc; }
        void AddProperty(AAX_EProperty property, uint32_t value) override { properties[property] = value; }

        // The channel count is in the low 16 bits: 0x00030002 gives 2. at() throws if the library
        // never added that property.
        int Channels(AAX_EProperty stem_format) const { return properties.at(stem_format) & 0xFFFF; }

        std::map<int32_t, std::string> fields;
        std::vector<std::string> stems;
        std::vector<std::pair<std::string, uint32_t>> nodes;  // name and channels
        std::map<AAX_EProperty, uint32_t> properties;
        ProcessProc process = nullptr;
    };

    AAX_IEffectDescriptor* NewDescriptor() override { return this; }
    // The descriptor needs no storing, as it is this object. With several effects the last id
    // would win and their names would mix.
    void AddEffect(std::string_view id, AAX_IEffectDescriptor*) override { effect_id = id; }
    void SetManufacturerName(std::string_view name) override { maker = name; }
    void AddPackageName(std::string_view name) override { package = name; }
    void SetPackageVersion(uint32_t number) override { version = number; }

    void AddName(std::string_view name) override { names.emplace_back(name); }
    void AddCategory(Category) override {}
    void AddProcPtr(Creator creator, ProcID id) override { creators[id] = creator; }
    // A deque leaves its elements in place when it grows at the end, so descriptors handed out
    // earlier stay valid; a vector would move them.
    AAX_IComponentDescriptor* NewComponentDescriptor() override { return &drafts.emplace_back(); }
    // The cast relies on the descriptor coming from NewComponentDescriptor. The pointer leads into
    // drafts, which owns the component.
    void AddComponent(AAX_IComponentDescriptor* added) override {
        components.push_back(static_cast<Component*>(added));
    }

    std::string effect_id, maker, package;
    uint32_t version = 0;
    std::vector<std::string> names;
    std::map<ProcID, Creator> creators;
    std::deque<Component> drafts;
    std::vector<const Component*> components;
};
