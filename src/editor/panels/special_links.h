#pragma once

#include "audio/plugin/special/generator_parameters.h"

class YADSREditor;
class YEnvelope;
class YEnvelopeGraph;
class YSignalGeneratorEditor;

// The host hears of what the user does in the editor, and the editor shows what the host does. The parameters outlive it.

void YConnectEditor(YSignalGeneratorEditor& editor, YGeneratorRun run, YSpecialParameter& parameters);
void YConnectEditor(YADSREditor& editor, YSpecialParameter& parameters);
// The graph shows a copy of `playing`, which `lock` guards. While a point is dragged, the user has the say.
void YConnectEditor(YEnvelopeGraph& graph, YEnvelope& playing, YSynchronizer& lock, YSpecialParameter& parameters);
