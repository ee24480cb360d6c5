#include "ui/graphics/waveform.h"

#include "base/core/exception.h"
#include "base/dsp/audio_files/sample_buffer.h"
#include "base/dsp/audio_files/sample_buffer_levels.h"
#include "base/primitives/vector/vector.h"
#include "ui/graphics/raster/shapes.h"

namespace {

constexpr uint8_t kAlpha = 240;
constexpr float kSoftening = 0.2f;

// In the order of YWaveformMapping.
constexpr double (*kMappings[])(double) = {YLevelIdentity, YLevelAbs, YLevelSquare, YLevelDecibels80,
                                           YLevelDecibels120};

// Works along the time and across it, whichever way the picture stands.
class Renderer {
public:
    Renderer(YBitmap& target, const YWaveformView& view)
        : target_(target),
          view_(view),
          length_(view.vertical ? target.Height() : target.Width()),
          breadth_(view.vertical ? target.Width() : target.Height()) {}

    void Draw(std::span<const float> samples, YColor color) {
        if (std::ssize(samples) > length_) {
            DrawSummary(samples, color);
        } else {
            DrawLines(samples, color);
        }
    }

private:
    YPoint At(int along, int across) const { return view_.vertical ? YPoint{across, along} : YPoint{along, across}; }
    int InTimeOrder(int index, int count) const { return view_.vertical ? count - 1 - index : index; }

    int Across(float sample) const {
        const size_t mapping = std::min(static_cast<size_t>(view_.mapping), std::size(kMappings) - 1);
        const double scale = breadth_ / (double{view_.top_value} - view_.bottom_value);
        return YPointF::Truncate((view_.top_value - kMappings[mapping](sample)) * scale);
    }

    // Each pixel of length shows the range of its samples, stretched to touch its predecessor's.
    void DrawSummary(std::span<const float> samples, YColor color) {
        const YPaint paint(target_, color, YColorOp::Modulate);
        const int floor_edge = view_.top_value > view_.bottom_value ? breadth_ - 1 : 0;
        float low = 0, high = 0;
        for (int group = 0; group < length_; ++group) {
            const int64_t begin = group * std::ssize(samples) / length_,
                          end = (group + 1) * std::ssize(samples) / length_;
            float min = 0, max = 0;
            YSignal_MinMax_F32(&samples[begin], static_cast<int32_t>(end - begin), &min, &max);
            const float previous_low = low, previous_high = high;
            low = std::min(std::max(min, -1.0f), previous_high);
            high = std::max(std::min(max, 1.0f), previous_low);

            const bool folded = view_.mapping != YWaveformMapping::Value && low < 0 && high > 0;
            const int along = InTimeOrder(group, length_);
            const YPoint peak = At(along, Across(folded ? std::max(-low, high) : high));
            const YRect span =
                YRect::Between(peak, At(along, folded ? floor_edge : Across(low))).Intersected(paint.Clip());
            paint.Block(span);
            for (int y = span.top; y <= span.bottom; ++y) {
                for (int x = span.left; x <= span.right; ++x) target_.EditRow(y)[x].a = kAlpha;
            }
        }
    }

    void DrawLines(std::span<const float> samples, YColor color) {
        const YPaint paint(target_, color.WithAlpha(kAlpha), YColorOp::Copy);
        const int count = static_cast<int>(samples.size());
        if (count == 1) {
            const int across = Across(samples[0]);
            return YPaintLine(paint, At(0, across), At(length_, across));
        }
        YPoint previous = At(InTimeOrder(0, length_), breadth_ / 2);
        for (int i = 0; i < count; ++i) {
            const auto along = static_cast<int>(InTimeOrder(i, count) * (length_ / (count - 1.0)));
            const YPoint point = At(along, Across(samples[i]));
            if (point != previous) YPaintLine(paint, previous, point);
            previous = point;
        }
    }

    YBitmap& target_;
    const YWaveformView& view_;
    const int length_, breadth_;
};

}  // namespace

void YDrawWaveform(const YAudioSampleBuffer& audio, YBitmap& target, const YWaveformView& view) {
    if (target.IsEmpty()) throw YException("Bitmap is not initialized.");
    if (audio.Length() == 0 || view.top_value == view.bottom_value) return;

    const int first = std::max(view.first, 0), last = std::min(view.last, audio.Length() - 1);
    Renderer renderer(target, view);
    for (int channel = 0; channel < audio.Channels() && first <= last; ++channel) {
        YColor color = channel % 2 ? view.odd_color : view.even_color;
        if (audio.Channels() == 1) color = view.mono_color.WithAlpha(kAlpha);
        renderer.Draw({audio.Channel(channel) + first, audio.Channel(channel) + last + 1}, color);
    }
    target.Blur(kSoftening);
}
