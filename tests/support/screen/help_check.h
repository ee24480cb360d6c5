#pragma once

#include <gtest/gtest.h>

class YControl;

// Whether F1 has an answer over the control and over all that lies in it, hidden pages too: one that parses, and whose
// icons exist. The help buttons that are seen have one too.
testing::AssertionResult IsExplained(YControl& control);
