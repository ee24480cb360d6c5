#pragma once

#include "base/core/list.h"

// Finds the parameter that a project or preset names by its id, in today's spelling or in that of an older version:
// `id` then receives today's. -1 when there is none; no name means the first parameter.
int32_t YFindParameterId(const YStringList& ids, const YString& name, YString* id);
