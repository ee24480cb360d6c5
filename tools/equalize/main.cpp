#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <regex>

#include "audio/product/analysis_files.h"
#include "audio/product/veltrim_effect.h"
#include "base/core/system_path.h"
#include "base/core/text/case_folding.h"
#include "base/core/text/value_texts.h"
#include "base/dsp/audio_files/sample_buffer.h"
#include "equalize/level.h"
#include "recordings/noise.h"
#include "recordings/spectrum_distance.h"
#include "recordings/wav_writer.h"

// What a user does in the editor, from the command line.

namespace {

constexpr char kUsage[] =
    "Equalizes a recording so that it comes closer to another one.\n"
    "\n"
    "  ./run TARGET SOURCE OUT.wav   writes TARGET with the colour of SOURCE, as loud as it was or as its peaks allow\n"
    "  ./run                         shows the same on two recordings of its own\n"
    "\n"
    "Recordings may be WAV, AIFF, FLAC or MP3 files.\n";

using Recording = VeltrimAudioEffectPlugin::Recording;

bool progress_unfinished = false;

// In one line, which is written over until all is done.
void ShowProgress(const std::string& task, double part) {
    if (!isatty(STDERR_FILENO)) return;
    progress_unfinished = part < 1;
    std::fprintf(stderr, "\r%s %3.0f %%%s", task.c_str(), part * 100, progress_unfinished ? "" : "\n");
}

int Fail(const std::string& reason) {
    std::fflush(stdout);  // in a log, the reason comes last
    std::fprintf(stderr, "%s%s\n", progress_unfinished ? "\n" : "", reason.c_str());
    return 1;
}

// Whether ffmpeg can convert the file. Told by its first bytes, since ffmpeg need not be there.
bool IsOtherAudio(const std::string& path) {
    std::string start(8, 0);
    std::ifstream(path, std::ios::binary).read(start.data(), 8);
    std::error_code ignored;
    const bool has_samples = std::filesystem::file_size(path, ignored) > 128;
    constexpr std::array kinds = {"RIFF", "RIFX", "riff", "RF64", "FORM", "fLaC", "OggS", ".snd", "caff", "wvpk"};
    const bool is_mp4 = start.ends_with("ftyp");  // .m4a
    const bool is_aac = start[0] == '\xFF' && (start[1] & 0xF6) == 0xF0;
    return has_samples && (is_mp4 || is_aac || std::ranges::count(kinds, start.substr(0, 4)) > 0);
}

template <typename Work>
auto Read(const std::string& path, const Work& work) {
    try {
        return work(YFromSystemPath(path));
    } catch (const YException& error) {
        if (error.Category() == YErrorCategory::StreamOpen) throw;
        // One that is too long stays so.
        const bool helps = error.Category() != YErrorCategory::InvalidArgument && IsOtherAudio(path);
        const std::string quoted = std::regex_replace(path, std::regex("'"), R"('\'')");
        const std::string advice = " Please convert it first: ffmpeg -i '" + quoted + "' converted.wav";
        throw std::runtime_error(path + ": " + error.Message().UTF8() + (helps ? advice : ""));
    }
}

YAudioSampleBuffer Load(const std::string& path) {
    YAudioSampleBuffer audio;
    Read(path, [&](const YString& name) { audio.LoadAudioFile(name); });
    return audio;
}

// An instance of the effect, as a plug-in holds it.
class Equalizer {
public:
    Equalizer(int32_t channels, double sample_rate) { host_.Send(YOperation::Prepare, channels, &sample_rate); }
    VeltrimAudioEffectPlugin& Effect() { return static_cast<VeltrimAudioEffectPlugin&>(host_.Effect()); }

    // The spectrum as the matching compares it: without single notes.
    YSpectrum Analyse(Recording recording, const std::string& path, YAudioSampleBuffer audio) {
        const std::string task = "Analysing " + path;
        const auto show = [&](const YString&, double part) { ShowProgress(task, part); };
        auto spectrum = Read(path, [&](const YString&) {
            return YAnalyseAudio(std::move(audio), Effect().CopySettings().analyzer, Effect().AnalysisRate(), show);
        });
        ShowProgress(task, 1);
        if (!spectrum) throw std::runtime_error(path + " is silent or too short to analyse. Please take another one.");
        Effect().SetAnalysis(recording, *spectrum);
        YGaussianKernel(YSmoothingWidth(0.05)).Smooth(*spectrum);
        return *spectrum;
    }

    YSpectrum Analyse(Recording recording, const std::string& path) {
        ShowProgress("Analysing " + path, 0);  // loading takes a while, too
        return Analyse(recording, path, Load(path));
    }

    // The whole recording through the bands, without the latency. The result takes its place, since memory may not hold
    // both.
    void Render(YAudioSampleBuffer& recording) {
        constexpr int32_t block = 512;
        const int32_t latency = Effect().GetLatency(), channels = recording.Channels();
        for (int64_t position = 0; position < recording.Length() + latency; position += block) {
            if (position % (100 * block) == 0) {
                ShowProgress("Equalizing", static_cast<double>(position) / (recording.Length() + latency));
            }
            Audio in(static_cast<size_t>(channels), std::vector<float>(block)), out = in;
            std::vector<float*> inputs, outputs;
            for (int32_t c = 0; c < channels; ++c) {
                const auto count = std::clamp<int64_t>(recording.Length() - position, 0, block);
                std::copy_n(recording.Channel(c) + position, count, in[c].begin());
                inputs.push_back(in[c].data());
                outputs.push_back(out[c].data());
            }
            host_.Send(YOperation::ProcessBlock, nullptr, inputs.data(), outputs.data(), block);
            for (int32_t i = 0; i < block; ++i) {
                const int64_t place = position + i - latency;  // what was there has been read
                if (place < 0 || place >= recording.Length()) continue;
                for (int32_t c = 0; c < channels; ++c) recording.Channel(c)[place] = out[c][i];
            }
        }
        ShowProgress("Equalizing", 1);
    }

private:
    YAudioEffectPluginHost host_{VeltrimAudioEffectPluginInterface};
};

void PrintBands(YEqualizerProcessor& equalizer) {
    const int32_t passes = equalizer.Kind().slope_factor;
    for (const BandPoint& band : equalizer.Bands()) {
        if (!band.Enabled) continue;
        std::printf("  %-22s %9s %7.1f dB   Q %.2f\n", GetFilterTypeText(band.type, passes, " ").UTF8().c_str(),
                    YFormatFrequencyLog(band.X).UTF8().c_str(), band.Y, equalizer.QScale().ToFilterQ(band.q));
    }
}

// Before the work, not after it.
void CheckResultPath(const std::filesystem::path& path, std::initializer_list<std::string> inputs) {
    const auto refuse = [&](const std::string& reason) { throw std::runtime_error(path.string() + reason); };
    if (YCompareNoCase(YFromSystemPath(path.extension().string()), ".wav") != 0) {
        refuse(" would hold WAV audio. Please name it with .wav at its end.");
    }
    std::error_code ignored;
    for (const std::string& input : inputs) {
        if (equivalent(path, input, ignored)) {
            refuse(" is one of the two recordings. Please give the result another name.");
        }
    }
    if (is_directory(path, ignored)) refuse(" is a folder. Please give the result another name.");
    const auto check = [&](const std::filesystem::path& written) {
        if (access(written.c_str(), W_OK) != 0) refuse(std::string(" can't be written: ") + std::strerror(errno) + ".");
    };
    if (exists(path, ignored)) {
        check(path);
        if (is_regular_file(path, ignored)) check(canonical(path).parent_path());  // the new one begins beside it
    } else {
        check(absolute(path).parent_path());
    }
}

void Equalize(const std::string& target_path, const std::string& source_path, const std::string& result_path) {
    CheckResultPath(result_path, {target_path, source_path});
    std::error_code ignored;
    const auto target_time = std::filesystem::last_write_time(target_path, ignored);
    YAudioSampleBuffer target = Load(target_path);
    if (target.source_channels > target.Channels()) {
        std::printf("%s has %d channels. Only the first %d are kept.\n", target_path.c_str(), target.source_channels,
                    target.Channels());
    }
    Equalizer equalizer(target.Channels(), target.sample_rate);
    const YSpectrum before = equalizer.Analyse(Recording::Target, target_path, std::move(target));
    const YSpectrum wanted = equalizer.Analyse(Recording::Source, source_path);
    if (equalizer.Effect().RunMatching(YMatchingGoal::Equalize)) {
        std::printf("Bands:\n");
        PrintBands(equalizer.Effect().Equalizer());
    } else {
        std::printf("There is nothing to equalize, because the analysis shows it is already perfect.\n");
    }
    ShowProgress("Equalizing", 0);
    target = Load(target_path);  // again, since memory may not have held it beside the source
    if (std::filesystem::last_write_time(target_path, ignored) != target_time) {
        throw std::runtime_error(target_path + " has changed meanwhile. Please start again.");
    }
    const double energy = GetEnergy(target);
    equalizer.Render(target);
    const LevelChange level = MatchLevel(energy, target);
    if (level.quieter_db > 0) {
        std::printf("Gain: %+.1f dB, which puts the highest peak at -1 dBFS. The result is %.1f dB quieter than %s.\n",
                    level.gain_db, level.quieter_db, target_path.c_str());
    } else {
        std::printf("Gain: %+.1f dB, which keeps the loudness.\n", level.gain_db);
    }
    WriteWav(result_path, target);

    const YSpectrum after = equalizer.Analyse(Recording::Target, result_path, std::move(target));
    std::printf("Distance between the spectra: %.2f dB before, %.2f dB after.\nWritten: %s\n",
                SpectrumDistance(before, wanted).rms, SpectrumDistance(after, wanted).rms, result_path.c_str());
}

// Pink noise, and pink noise that has a hump and lacks treble.
void MakeRecordings(const std::string& target_path, const std::string& source_path) {
    constexpr int32_t length = 20 * 44100;
    for (const bool target : {true, false}) {
        auto noise = PinkNoise(length, target ? 2 : 1);
        if (target) {
            Colour(noise, YAudioFilters::FilterType::Peak, 6, 1000, 1);
            Colour(noise, YAudioFilters::FilterType::HighShelf, -6, 6000, 0.7071);
        }
        WriteWav(target ? target_path : source_path, {noise}, 44100);
    }
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 1 && count != 4) {
        const bool asked = count == 2 && (!std::strcmp(arguments[1], "--help") || !std::strcmp(arguments[1], "-h"));
        std::fputs(kUsage, asked ? stdout : stderr);
        return asked ? 0 : 2;
    }
    try {
        if (count == 4) {
            Equalize(arguments[1], arguments[2], arguments[3]);
            return 0;
        }
        // A new folder each time: one with a fixed name may be another user's.
        std::string path = std::filesystem::temp_directory_path() / "veltrim-demonstration-XXXXXX";
        if (!mkdtemp(path.data())) return Fail(path + ": " + std::strerror(errno));
        const std::filesystem::path folder = path;
        const std::string target = folder / "target.wav", source = folder / "source.wav";
        std::printf("Two recordings of noise: %s has a hump at 1 kHz and lacks treble, %s is even.\n", target.c_str(),
                    source.c_str());
        MakeRecordings(target, source);
        Equalize(target, source, folder / "equalized.wav");
        return 0;
    } catch (const YException& error) {
        return Fail(error.Message().UTF8());
    } catch (const std::exception& error) {
        return Fail(error.what());
    }
}
