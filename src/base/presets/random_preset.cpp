#include "base/presets/random_preset.h"

#include <algorithm>
#include <cmath>

#include "base/core/boundary.h"
#include "base/core/random.h"
#include "base/presets/preset_tree.h"

namespace {

int64_t Number(const YXMLItem& element, const YString& attribute, int64_t missing) {
    if (element.FindAttributeIndex(attribute) < 0) return missing;
    return std::clamp<int64_t>(element.GetAttribute(attribute).ToInteger(), INT32_MIN, INT32_MAX);
}

size_t DrawEvenly(const YPresetList& list) { return YRandomGenerator::Next() % list.size(); }

size_t DrawByWeight(const YPresetList& list, const YString& weight) {
    const auto weight_of = [&](const YXMLItem* element) { return std::max<int64_t>(Number(*element, weight, 100), 0); };
    int64_t sum = 0;
    for (const YXMLItem* element : list) sum += weight_of(element);
    int64_t rest = sum > 0 ? YRandomGenerator::Next() % sum : 0;
    size_t drawn = 0;
    while (rest > weight_of(list[drawn])) {
        rest -= weight_of(list[drawn]);
        ++drawn;
    }
    return drawn;
}

// Moves a preset out of the pool. False for a damaged one.
bool Take(YPresetList& pool, size_t index, YXMLItem& settings) {
    const YXMLItem& preset = *pool[index];
    pool.erase(pool.begin() + static_cast<std::ptrdiff_t>(index));
    return YGuardBoundary(false, [&] {
        YDecompressPreset(preset, settings);
        return true;
    });
}

int64_t CountCrossings(const YXMLItem& folder, int64_t others, bool multi) {
    if (Number(folder, "Merge", 1) == 0) return 0;
    const int64_t usual = multi ? std::max(std::min<int64_t>(others, 3), std::min<int64_t>(others / 2, 8))
                                : std::clamp<int64_t>(static_cast<int64_t>(std::pow(others, 0.4)), 1, 7);
    return Number(folder, "Iterations", usual);
}

}  // namespace

YRandomPreset YBreedRandomPreset(const YXMLItem& root, const YString& weight, YXMLItem& settings) {
    YRandomPreset bred;
    const YXMLItem* const plain = YFindRandomizerFolder(root, false);
    const YXMLItem* const multi = YFindRandomizerFolder(root, true);
    const bool is_multi = (!plain || (YRandomGenerator::Next() & 1)) && multi;
    const YXMLItem* folder = is_multi ? multi : plain;
    if (!folder) folder = &root;
    if (const YPresetList inner = YFoldersIn(*folder); folder != &root && !inner.empty()) {
        folder = inner[DrawByWeight(inner, weight)];
        bred.allows_post_processing = static_cast<uint8_t>(Number(*folder, "AllowPostProcessing", 1)) != 0;
    }

    YPresetList pool = YCollectPresets(*folder, false);
    const int64_t count = std::ssize(pool);
    bred.variety = static_cast<int32_t>(std::min<int64_t>(is_multi ? count * count : count, INT32_MAX));
    if (count < 2) return bred;

    const bool weighted = pool.front()->FindAttributeIndex(weight) >= 0;
    while (!bred.has_settings && !pool.empty()) {
        bred.has_settings = Take(pool, weighted ? DrawByWeight(pool, weight) : DrawEvenly(pool), settings);
    }
    for (int64_t left = CountCrossings(*folder, std::ssize(pool), is_multi); left > 0 && !pool.empty();) {
        YXMLItem other;
        if (!Take(pool, DrawEvenly(pool), other)) continue;
        settings.MergeRandomly(other);
        YCopySharedAttributes(other, settings);
        --left;
    }
    YCopySharedAttributes(*folder, settings);
    settings.GetOrAddSubItem("ActivePreset")->SetAttribute("Edit", "1");
    return bred;
}
