#include "audio/plugin/parameters/automation_names.h"

#include <algorithm>

namespace {

// "Band 1 Gain (Left)" is "Band 1 Left Gain" today.
YString MoveBrackets(YString name) {
    while (true) {
        const int32_t open = name.Mid(1).Find("(") + 1;
        const int32_t length = name.Mid(open).Find(")");
        if (open == 0 || length < 0) return name;
        const YString inner = name.Mid(open + 1, length - 1);
        name.Delete(open - 1, length + 2);  // with the blank before it
        // The text moves in front of the last word before the brackets that begins with a capital letter.
        int32_t word = std::min(open - 1, name.Length() - 1);
        while (word > 0 && !(name[word - 1] == u' ' && name[word] >= u'A' && name[word] <= u'Z')) --word;
        name.Insert(std::max(word, 0), inner + " ");
    }
}

// Without dashes, as they were once written.
YString Simplify(YString id) {
    id.Replace("- Shape - Shape", "Shape");
    id.Replace(" - ", " ");
    return id;
}

int32_t FindInAnyBand(const YStringList& ids, const YString& name) {
    const int32_t index = ids.FindNoCase(name);
    return index >= 0 ? index : ids.FindNoCase("Band 1 " + name);  // older versions had only one band
}

}  // namespace

int32_t YFindParameterId(const YStringList& ids, const YString& name, YString* id) {
    if (name.IsEmpty()) return 0;
    if (const int32_t index = FindInAnyBand(ids, name); index >= 0) return index;

    const YString moved = MoveBrackets(name);
    YStringList simple_ids;
    for (const YString& each : ids) simple_ids.Append(Simplify(each));
    int32_t index = FindInAnyBand(simple_ids, moved);
    for (int32_t i = 0; index < 0 && i < ids.Count(); ++i) {
        if (ids[i].FindNoCase(moved) >= 0) index = i;
    }
    if (index >= 0 && id) *id = ids[index];
    return index;
}
