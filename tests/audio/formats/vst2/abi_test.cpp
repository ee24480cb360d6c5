/*
 * Checks the project's own declarations of the VST2 interface, in the namespace Vst2, against the
 * global ones of the fst header. One test compares where fields lie in the records, the other the
 * values of constants. Host and plug-in are built apart and share nothing but these places and
 * numbers, so a difference would not show when compiling; one side would simply read a wrong field
 * or take a request for another.
 */
#include "audio/formats/vst2/abi.h"

#include <gtest/gtest.h>
#include <pluginterfaces/fst/fst.h>

// Compared with the header of a free project, which found the interface by watching hosts and plug-ins.

TEST(VST2, RecordsLieInMemoryAsElsewhere) {
// Takes the same field name from both headers, so a name that one of them lacks does not compile.
// A failed EXPECT lets the test go on, and `#field` tells which field it was, so one run shows all
// the places that differ.
#define EXPECT_SAME_PLACE(record, field) EXPECT_EQ(offsetof(Vst2::record, field), offsetof(::record, field)) << #field
    EXPECT_SAME_PLACE(AEffect, magic);
    EXPECT_SAME_PLACE(AEffect, dispatcher);
    EXPECT_SAME_PLACE(AEffect, process);
    EXPECT_SAME_PLACE(AEffect, setParameter);
    EXPECT_SAME_PLACE(AEffect, getParameter);
    EXPECT_SAME_PLACE(AEffect, numPrograms);
    EXPECT_SAME_PLACE(AEffect, numParams);
    EXPECT_SAME_PLACE(AEffect, numInputs);
    EXPECT_SAME_PLACE(AEffect, numOutputs);
    EXPECT_SAME_PLACE(AEffect, flags);
    EXPECT_SAME_PLACE(AEffect, initialDelay);
    EXPECT_SAME_PLACE(AEffect, object);
    EXPECT_SAME_PLACE(AEffect, user);
    EXPECT_SAME_PLACE(AEffect, uniqueID);
    EXPECT_SAME_PLACE(AEffect, version);
    EXPECT_SAME_PLACE(AEffect, processReplacing);
    EXPECT_SAME_PLACE(AEffect, processDoubleReplacing);
    EXPECT_SAME_PLACE(VstTimeInfo, sampleRate);
    EXPECT_SAME_PLACE(VstTimeInfo, ppqPos);
    EXPECT_SAME_PLACE(VstTimeInfo, tempo);
    EXPECT_SAME_PLACE(VstTimeInfo, barStartPos);
    EXPECT_SAME_PLACE(VstTimeInfo, cycleStartPos);
    EXPECT_SAME_PLACE(VstTimeInfo, cycleEndPos);
    EXPECT_SAME_PLACE(VstTimeInfo, timeSigNumerator);
    EXPECT_SAME_PLACE(VstTimeInfo, timeSigDenominator);
    EXPECT_SAME_PLACE(VstTimeInfo, flags);
    // The offset says where the list of event pointers begins. Its declared length is not
    // compared.
    EXPECT_SAME_PLACE(VstEvents, events);
    EXPECT_SAME_PLACE(VstMidiEvent, deltaFrames);
    EXPECT_SAME_PLACE(VstMidiEvent, midiData);
    EXPECT_SAME_PLACE(VstPinProperties, flags);
    EXPECT_SAME_PLACE(VstPinProperties, arrangementType);
    EXPECT_SAME_PLACE(VstSpeakerArrangement, numChannels);
    EXPECT_SAME_PLACE(VstSpeakerArrangement, speakers);
#undef EXPECT_SAME_PLACE
    // The offset of `speakers` places only the first entry. The others follow at multiples of the
    // entry's size, so that has to agree as well.
    EXPECT_EQ(sizeof(Vst2::VstSpeakerArrangement::speakers[0]), sizeof(VstSpeakerProperties));
}

TEST(VST2, NumbersMeanWhatTheyMeanElsewhere) {
// The two constants may belong to different enumerations, so both become int before they are
// compared. The braces refuse a value that does not fit into an int instead of cutting it.
#define EXPECT_SAME(name) EXPECT_EQ(int{Vst2::name}, int{::name}) << #name
    EXPECT_SAME(kEffectMagic);
    EXPECT_SAME(effOpen);
    EXPECT_SAME(effClose);
    EXPECT_SAME(effSetProgram);
    EXPECT_SAME(effGetProgram);
    EXPECT_SAME(effGetProgramName);
    EXPECT_SAME(effGetParamLabel);
    EXPECT_SAME(effGetParamDisplay);
    EXPECT_SAME(effGetParamName);
    EXPECT_SAME(effSetSampleRate);
    EXPECT_SAME(effSetBlockSize);
    EXPECT_SAME(effMainsChanged);
    EXPECT_SAME(effEditIdle);
    EXPECT_SAME(effIdentify);
    EXPECT_SAME(effGetChunk);
    EXPECT_SAME(effSetChunk);
    EXPECT_SAME(effProcessEvents);
    EXPECT_SAME(effCanBeAutomated);
    EXPECT_SAME(effGetInputProperties);
    EXPECT_SAME(effGetOutputProperties);
    EXPECT_SAME(effGetPlugCategory);
    EXPECT_SAME(effSetSpeakerArrangement);
    EXPECT_SAME(effGetEffectName);
    EXPECT_SAME(effGetVendorString);
    EXPECT_SAME(effGetProductString);
    EXPECT_SAME(effGetVendorVersion);
    EXPECT_SAME(effCanDo);
    EXPECT_SAME(effGetVstVersion);
    EXPECT_SAME(effGetSpeakerArrangement);
    EXPECT_SAME(effFlagsHasEditor);
    EXPECT_SAME(effFlagsCanReplacing);
    EXPECT_SAME(effFlagsProgramChunks);
    EXPECT_SAME(effFlagsIsSynth);
    EXPECT_SAME(kPlugCategSynth);
    // From here the requests go the other way, from the plug-in to the host's callback.
    EXPECT_SAME(audioMasterAutomate);
    EXPECT_SAME(audioMasterVersion);
    EXPECT_SAME(audioMasterWantMidi);
    EXPECT_SAME(audioMasterGetTime);
    EXPECT_SAME(audioMasterProcessEvents);
    EXPECT_SAME(audioMasterGetCurrentProcessLevel);
    EXPECT_SAME(audioMasterGetProductString);
    EXPECT_SAME(kVstProcessLevelOffline);
    EXPECT_SAME(kVstTransportChanged);
    EXPECT_SAME(kVstTransportPlaying);
    EXPECT_SAME(kVstTransportCycleActive);
    EXPECT_SAME(kVstPpqPosValid);
    EXPECT_SAME(kVstTempoValid);
    EXPECT_SAME(kVstBarsValid);
    EXPECT_SAME(kVstCyclePosValid);
    EXPECT_SAME(kVstTimeSigValid);
    EXPECT_SAME(kVstMidiType);
    EXPECT_SAME(kSpeakerArrMono);
    EXPECT_SAME(kSpeakerArrStereo);
#undef EXPECT_SAME
}
