#pragma once

#include <memory>

class YMultiParameter;
template <typename T>
class YValueNumber;

// A multiparameter's value for a control, in the units that it has chosen. Setting it drives the targets and tells the
// host. The control's owner invalidates it at the multiparameter's OnEditorUpdate.
std::unique_ptr<YValueNumber<double>> YMakeMultiParameterValue(YMultiParameter& multi);
