#pragma once

#include <algorithm>

#include "audio/formats/aax/sdk.h"

namespace Aax {

constexpr int32_t kMaxChannels = 8;

// The first of each channel count is the one that we offer.
constexpr AAX_EStemFormat kStemFormats[] = {
    AAX_EStemFormat::Mono,   AAX_EStemFormat::Stereo,     AAX_EStemFormat::LCR,        AAX_EStemFormat::Quad,
    AAX_EStemFormat::LCRS,   AAX_EStemFormat::Surround50, AAX_EStemFormat::Surround51, AAX_EStemFormat::Surround60,
    AAX_EStemFormat::DTS70,  AAX_EStemFormat::SDDS70,     AAX_EStemFormat::Surround61, AAX_EStemFormat::DTS71,
    AAX_EStemFormat::SDDS71,
};

// 0 for a format that we don't know.
constexpr int32_t StemFormatToChannelCount(AAX_EStemFormat format) {
    return std::ranges::count(kStemFormats, format) ? static_cast<uint32_t>(format) & 0xFFFF : 0;
}

constexpr AAX_EStemFormat ChannelCountToStemFormat(int32_t channels) {
    const auto* found = std::ranges::find(kStemFormats, channels, StemFormatToChannelCount);
    return found == std::end(kStemFormats) ? AAX_EStemFormat::None : *found;
}

}  // namespace Aax
