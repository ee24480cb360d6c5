#pragma once

#include "audio/formats/vst3/abi.h"

namespace Vst3 {

// The answers of a plug-in whose parameters form no groups and that has no lists of programs.
struct NoUnits : IUnitInfo {
    int32_t getUnitCount() override { return 0; }
    tresult getUnitInfo(int32_t, UnitInfo&) override { return kResultFalse; }
    int32_t getProgramListCount() override { return 0; }
    tresult getProgramListInfo(int32_t, ProgramListInfo&) override { return kResultFalse; }
    tresult getProgramName(int32_t, int32_t, TChar*) override { return kResultFalse; }
    tresult getProgramInfo(int32_t, int32_t, const char*, TChar*) override { return kResultFalse; }
    tresult hasProgramPitchNames(int32_t, int32_t) override { return kResultFalse; }
    tresult getProgramPitchName(int32_t, int32_t, int16_t, TChar*) override { return kResultFalse; }
    int32_t getSelectedUnit() override { return 0; }
    tresult selectUnit(int32_t) override { return kResultFalse; }
    tresult getUnitByBus(int32_t, int32_t, int32_t, int32_t, int32_t&) override { return kResultFalse; }
    tresult setUnitProgramData(int32_t, int32_t, IBStream*) override { return kResultFalse; }
};

}  // namespace Vst3
