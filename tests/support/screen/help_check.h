#pragma once

#include <gtest/gtest.h>

class YControl;

// Whether F1 has an answer over the control and over all that lies in it, hidden pages too: one that parses, and whose
// icons exist.
testing::AssertionResult IsExplained(YControl& control);
