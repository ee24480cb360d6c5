/*
 * Loads a target and a source recording, has the effect analyse both, lets it find bands that
 * bring the target closer to the source, and renders the target through them into a WAV file.
 * Equalize leads through these steps with one Equalizer, whose plug-in keeps the analyses and the
 * bands between calls, so their order matters. The result is analysed in its turn, to print the
 * distance between the spectra before and after. Progress goes to the error stream and results to
 * the standard output.
 */
#include <cstdio>
#include <filesystem>

#include "core/format.h"
#include "core/value_texts.h"
#include "dsp/sample_buffer.h"
#include "host/spectrum_distance.h"
#include "host/wav_writer.h"
#include "product/noise.h"
#include "product/veltrim_effect.h"

// Equalizes a recording so that it comes closer to another one: what a user does in the editor, from the command line.
//   equalize TARGET SOURCE OUT.wav
// Without arguments it makes two recordings of its own.

namespace {

using Recording = VeltrimAudioEffectPlugin::Recording;

void ShowProgress(const char* what, double part) {
    // The carriage return makes each call overwrite the line before. The space after "done" covers
    // the percent sign, as " done " is as long as "  50 %". The unused number does no harm to
    // printf.
    std::fprintf(stderr, part < 1 ? "\r%s %3.0f %%" : "\r%s done \n", what, part * 100);
}

// An instance of the effect, as a plug-in holds it.
class Equalizer {
public:
    Equalizer(size_t channels, double sample_rate) {
        if (YPluginSystem(VeltrimAudioEffectPluginInterface).CreatePlugin(host_) != 0) {
            throw YException("Error creating plugin.");
        }
        host_->Send(YOperation::Prepare, static_cast<int64_t>(channels), &sample_rate);
    }
    // The cast relies on the constructor having created the plug-in from this very interface. The
    // reference lasts no longer than host_.
    VeltrimAudioEffectPlugin& Effect() { return static_cast<VeltrimAudioEffectPlugin&>(*host_->GetPluginObject()); }

    // Needs at least one channel, and all of them as long as the first. The pointers lead into
    // audio, which must outlive the call.
    YSpectrum Analyse(const char* what, Recording recording, const Audio& audio) {
        std::vector<const float*> channels;
        for (const auto& channel : audio) channels.push_back(channel.data());
        if (!Effect().AnalyseChannels(recording, channels.data(), static_cast<int32_t>(audio.size()),
                                      static_cast<int64_t>(audio[0].size()),
                                      [&](double part) { ShowProgress(what, part); })) {
            throw YException("The recording is silent or too short.");
        }
        ShowProgress(what, 1);
        return Effect().GetAnalysis(recording).spectrum;
    }

    // The whole recording through the bands, without the latency.
    Audio Render(const Audio& audio) {
        constexpr size_t block = 512;
        const auto latency = static_cast<size_t>(Effect().GetLatency());
        // Rounded up to whole blocks with room for the latency. For 1000 samples and a latency of
        // 100, (1000 + 100 + 511) / 512 gives 3 blocks, or 1536 samples.
        const size_t length = audio[0].size(), blocks = (length + latency + block - 1) / block;
        Audio in = audio, out(audio.size(), std::vector<float>(blocks * block));
        // The silence added at the end pushes the last samples out of the effect's delay.
        for (auto& channel : in) channel.resize(blocks * block);
        for (size_t b = 0; b < blocks; ++b) {
            if (b % 100 == 0) ShowProgress("Equalizing", static_cast<double>(b) / static_cast<double>(blocks));
            std::vector<float*> inputs, outputs;
            for (auto& channel : in) inputs.push_back(&channel[b * block]);
            for (auto& channel : out) outputs.push_back(&channel[b * block]);
            host_->Send(YOperation::ProcessBlock, nullptr, inputs.data(), outputs.data(), static_cast<int64_t>(block));
        }
        for (auto& channel : out) {
            // Drops the delayed start, then the padding: of 1536 samples 1436 remain after a
            // latency of 100, and the first 1000 are kept, in line with the input.
            channel.erase(channel.begin(), channel.begin() + static_cast<long>(latency));
            channel.resize(length);
        }
        ShowProgress("Equalizing", 1);
        return out;
    }

private:
    std::unique_ptr<YAudioEffectPluginHost> host_;
};

void PrintBands(YEqualizerProcessor& equalizer) {
    for (const BandPoint& band : equalizer.Bands()) {
        if (!band.Enabled) continue;
        std::printf("  %-12s %9s %7.1f dB   Q %.2f\n", GetFilterTypeText(band.type, 1, " ").UTF8().c_str(),
                    YFormatFrequencyLog(band.X).UTF8().c_str(), band.Y, equalizer.QScale().ToFilterQ(band.q));
    }
}

// A file at its own rate, or at another one.
Audio Load(const std::string& path, double& sample_rate) {
    YAudioSampleBuffer buffer;
    buffer.LoadAudioFile(YString::FromUTF8(path));
    // A rate of 0 keeps that of the file. Either way the caller gets the rate in use back through
    // sample_rate.
    if (sample_rate > 0) buffer.Resample(sample_rate);
    sample_rate = buffer.sample_rate;
    Audio audio;
    for (int32_t c = 0; c < buffer.Channels(); ++c) {
        audio.emplace_back(buffer.Channel(c), buffer.Channel(c) + buffer.Length());
    }
    return audio;
}

void Equalize(const std::string& target_path, const std::string& source_path, const std::string& result_path) {
    double sample_rate = 0;
    // The target is loaded first and sets sample_rate, to which the source is then resampled.
    // Swapping the two would make the source decide the rate.
    const Audio target = Load(target_path, sample_rate), source = Load(source_path, sample_rate);
    Equalizer equalizer(target.size(), sample_rate);
    const YSpectrum before = equalizer.Analyse("Analysing the target", Recording::Target, target);
    const YSpectrum wanted = equalizer.Analyse("Analysing the source", Recording::Source, source);
    // Works from the two analyses above, so both must be done by now. If it returns false, the
    // target is still rendered and written.
    if (equalizer.Effect().RunMatching(YMatchingGoal::Equalize)) {
        std::printf("Bands:\n");
        PrintBands(equalizer.Effect().Equalizer());
    } else {
        std::printf("There is nothing to equalize, because the analysis shows it is already perfect.\n");
    }
    const Audio result = equalizer.Render(target);
    WriteWav(result_path, result, static_cast<uint32_t>(sample_rate));

    // Takes the target's place among the analyses, which is possible now that the matching is
    // done.
    const YSpectrum after = equalizer.Analyse("Analysing the result", Recording::Target, result);
    std::printf("Distance between the spectra: %.2f dB before, %.2f dB after.\nWritten: %s\n",
                SpectrumDistance(before, wanted).rms, SpectrumDistance(after, wanted).rms, result_path.c_str());
}

// Pink noise, and pink noise that has a hump and lacks treble.
void MakeRecordings(const std::string& target_path, const std::string& source_path) {
    constexpr int32_t length = 20 * 44100;
    for (const bool target : {true, false}) {
        auto noise = PinkNoise(length, target ? 2 : 1);
        if (target) {
            // What main prints about the two recordings describes these filters, so change them
            // together.
            Colour(noise, YAudioFilters::FilterType::Peak, 6, 1000, 1);
            Colour(noise, YAudioFilters::FilterType::HighShelf, -6, 6000, 0.7071);
        }
        WriteWav(target ? target_path : source_path, {noise}, 44100);
    }
}

}  // namespace

int main(int count, char** arguments) {
    // The program's own name counts too: 1 means no arguments and 4 means three paths. Wrong usage
    // returns 2, a failure 1.
    if (count != 1 && count != 4) {
        std::fprintf(stderr, "equalize TARGET SOURCE OUT.wav\n");
        return 2;
    }
    try {
        if (count == 4) {
            Equalize(arguments[1], arguments[2], arguments[3]);
            return 0;
        }
        const auto folder = std::filesystem::temp_directory_path() / "veltrim-demonstration";
        std::filesystem::create_directories(folder);
        // The conversion to std::string works only where paths are made of char, as on Linux.
        const std::string target = folder / "target.wav", source = folder / "source.wav";
        std::printf("Two recordings of noise: %s has a hump at 1 kHz and lacks treble, %s is even.\n", target.c_str(),
                    source.c_str());
        MakeRecordings(target, source);
        Equalize(target, source, folder / "equalized.wav");
        return 0;
    } catch (const YException& error) {
        std::fprintf(stderr, "%s\n", error.Message().UTF8().c_str());
    } catch (const std::exception& error) {
        // Among others, the error that WriteWav throws arrives here.
        std::fprintf(stderr, "%s\n", error.what());
    }
    return 1;
}
