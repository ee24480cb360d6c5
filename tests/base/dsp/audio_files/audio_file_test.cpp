#include <FLAC/stream_encoder.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <cmath>
#include <cstring>

#include "base/dsp/audio_files/sample_buffer.h"
#include "base/streams/command.h"
#include "base/streams/failure.h"
#include "base/streams/memory_stream.h"
#include "base/streams/temporary_folder.h"
#include "recordings/wav_writer.h"

// Audio files against the programs that made them: sox, flac, lame and mpg123.

namespace {

class AudioFile : public testing::Test {
protected:
    // Runs a program in the folder. It must have nothing to say.
    void Run(const std::string& command) const {
        ASSERT_EQ(OutputOf("cd " + folder.path.native() + " && " + command), "") << command;
    }
    // Half a second of different tones, and noise, in each channel.
    void MakeTones(const std::string& name, int rate, const std::string& options, int channels = 2) const {
        std::string tones;
        for (int c = 0; c < channels; ++c) tones += c == 1 ? " noise" : " sine " + std::to_string(300 + 200 * c);
        Run("sox -V1 -R -D -r " + std::to_string(rate) + " -n -c " + std::to_string(channels) + " " + options + " " +
            name + " synth 0.5" + tones + " gain -3");
    }
    std::vector<float> Floats(const std::string& name) const {
        const std::string bytes = folder.Stored(name);
        std::vector<float> values(bytes.size() / sizeof(float));
        std::memcpy(values.data(), bytes.data(), values.size() * sizeof(float));
        return values;
    }
    // What sox reads in the file, a frame after the other, with full scale at 2 ^ (bits - 1).
    std::vector<float> Reference(const std::string& name) const {
        Run("sox -V1 -D " + name + " -t f32 reference.raw");
        return Floats("reference.raw");
    }
    YAudioSampleBuffer Load(const std::string& name) const {
        YAudioSampleBuffer audio;
        EXPECT_EQ(FailureOf([&] { audio.LoadAudioFile(folder.Name(name)); }), "") << name;
        return audio;
    }
    std::string FailureOfLoading(const std::string& name) const {
        YAudioSampleBuffer audio;
        return FailureOf([&] { audio.LoadAudioFile(folder.Name(name)); });
    }
    void ExpectSame(const YAudioSampleBuffer& audio, const std::vector<float>& frames, int file_channels,
                    double full_scale = 1) const {
        ASSERT_EQ(static_cast<size_t>(audio.Length()) * file_channels, frames.size());
        for (int c = 0; c < audio.Channels(); ++c) {
            for (int i = 0; i < audio.Length(); ++i) {
                ASSERT_NEAR(audio.Channel(c)[i] * full_scale, frames[i * file_channels + c], 1.2e-7) << c << ", " << i;
            }
        }
    }

    TemporaryFolder folder;
};

TEST_F(AudioFile, ReadsWhatOtherProgramsWrite) {
    const struct {
        std::string name;
        int rate;
        std::string options;
        int channels, bits;
        bool is_float = false;
    } files[] = {
        {"8.wav", 44100, "-b 8", 2, 8},
        {"16.WAV", 48000, "-b 16", 2, 16},
        {"24.wav", 96000, "-b 24 -t wavpcm", 2, 24},
        {"extensible.wav", 96000, "-b 24", 2, 24},
        {"32.wav", 44100, "-b 32 -t wavpcm", 1, 32},
        {"float.wav", 44100, "-e float -b 32", 1, 32, true},
        {"float2.wav", 44100, "-e float -b 32", 2, 32, true},
        {"double.wav", 44100, "-e float -b 64", 1, 64, true},
        {"six.wav", 44100, "-b 16 -t wavpcm", 6, 16},
        {"ten.wav", 44100, "-b 24 -t wavpcm", 10, 24},
        {"8.aif", 44100, "-b 8", 2, 8},
        {"16.aiff", 22050, "-b 16", 1, 16},
        {"24.aif", 44100, "-b 24", 2, 24},
        {"32.aif", 44100, "-b 32", 2, 32},
        {"8.flac", 44100, "-b 8", 2, 8},
        {"16.flac", 44100, "-b 16", 1, 16},
        {"24.flac", 192000, "-b 24", 2, 24},
        {"wave.data", 44100, "-b 16 -t wavpcm", 2, 16},  // found by trying
        {"aiff.data", 44100, "-b 16 -t aiff", 2, 16},
        {"wave.mpeg", 44100, "-b 16 -t wavpcm", 2, 16},
    };
    for (const auto& file : files) {
        SCOPED_TRACE(file.name);
        MakeTones(file.name, file.rate, file.options, file.channels);
        const auto audio = Load(file.name);
        EXPECT_EQ(audio.Channels(), std::min(file.channels, 8));
        EXPECT_EQ(audio.sample_rate, file.rate);
        EXPECT_EQ(audio.bits_per_sample, file.bits);
        EXPECT_EQ(audio.source_is_float, file.is_float);
        const bool is_exact = file.is_float || file.name.ends_with("flac");
        const std::string type = file.name.ends_with("data") || file.name.ends_with("mpeg")
                                     ? (file.name.starts_with("wave") ? "-t wav " : "-t aiff ")
                                     : "";
        ExpectSame(audio, Reference(type + file.name), file.channels, is_exact ? 1 : 1 - std::ldexp(1, 1 - file.bits));
    }
}

TEST_F(AudioFile, ReadsFLACOfAnyDepth) {
    for (const unsigned bits : {12u, 20u}) {
        FLAC__StreamEncoder* encoder = FLAC__stream_encoder_new();
        FLAC__stream_encoder_set_channels(encoder, 1);
        FLAC__stream_encoder_set_bits_per_sample(encoder, bits);
        FLAC__stream_encoder_init_file(encoder, (folder.path / "a.flac").c_str(), nullptr, nullptr);
        const FLAC__int32 samples[] = {0, 1, 1 << (bits - 2), -(1 << (bits - 1))};
        FLAC__stream_encoder_process_interleaved(encoder, samples, 4);
        ASSERT_TRUE(FLAC__stream_encoder_finish(encoder));
        FLAC__stream_encoder_delete(encoder);
        ExpectSame(Load("a.flac"), {0, std::ldexp(1.0f, 1 - static_cast<int>(bits)), 0.5, -1}, 1);
    }
}

TEST_F(AudioFile, ReadsMP3LikeItsDecoder) {
    MakeTones("tones.wav", 44100, "-b 16");
    MakeTones("mono.wav", 22050, "-b 16", 1);
    const struct {
        std::string command;
        int channels;
    } files[] = {
        {"lame --quiet -b 128 tones.wav a.mp3", 2},
        {"lame --quiet -V 2 tones.wav a.mp3", 2},
        {"lame --quiet -b 64 mono.wav a.mp3", 1},
        {"lame --quiet --freeformat -b 400 tones.wav a.mp3", 2},
        {"lame --quiet --add-id3v2 --pad-id3v2-size 4096 --tt Title tones.wav a.mp3", 2},
    };
    for (const auto& file : files) {
        SCOPED_TRACE(file.command);
        Run(file.command);
        Run("mpg123 -q --no-control -w decoded.wav a.mp3");  // or it takes over the developer's terminal
        const auto audio = Load("a.mp3");
        ASSERT_GT(audio.Length(), 11000);
        EXPECT_EQ(audio.sample_rate, file.channels == 2 ? 44100 : 22050);
        ExpectSame(audio, Reference("decoded.wav"), file.channels, 32767.0 / 32768);
    }
}

// The same audio with something round it.
TEST_F(AudioFile, FindsMPEGAudioInItsWrapping) {
    MakeTones("tones.wav", 44100, "-b 16");
    Run("lame --quiet -b 128 tones.wav a.mp3");
    const auto bare = Load("a.mp3");
    const std::string mpeg = folder.Stored("a.mp3");
    const auto size = [](size_t value, int bytes, bool big_endian) {
        std::string text;
        for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> (8 * (big_endian ? bytes - 1 - i : i)));
        return text;
    };

    // A program stream: packs, video packets between the audio ones, and each form of packet header
    std::string program;
    const std::string headers[] = {
        std::string("\x81\x80\x05\x21\0\1\0\1", 8),
        std::string("\xFF\xFF\x40\x20\x0F", 5),
        std::string("\x21\0\1\0\1", 5),
        std::string("\x31\0\1\0\1\x11\0\1\0\1", 10),
    };
    for (size_t position = 0, packet = 0; position < mpeg.size(); position += 1000, ++packet) {
        program += std::string("\0\0\1\xBA\x21\0\1\0\1\x80\0\1", 12);
        program += std::string("\0\0\1\xE0\0\x05\x0F\0\0\1\xC0", 11);
        const std::string payload = headers[packet % 4] + mpeg.substr(position, 1000);
        program += std::string("\0\0\1\xC0", 4) + size(payload.size(), 2, true) + payload;
        program += std::string("\0\0\1\xC1\0\3\x0F\xFF\xFB", 9);  // another audio stream
    }
    const std::string wrapped[] = {
        "RIFF" + size(0, 4, false) + "WAVEfmt " + size(3, 4, false) + std::string("U\0c\0", 4) + "data" +
            size(mpeg.size(), 4, false) + mpeg + "LIST, and more that is no audio",
        "INFO" + size(5, 4, true) + "12345" + mpeg,
        program,
    };
    for (const std::string& file : wrapped) {
        folder.Store("wrapped.mp3", file);
        const auto audio = Load("wrapped.mp3");
        ASSERT_EQ(audio.Length(), bare.Length());
        EXPECT_TRUE(std::equal(bare.Channel(1), bare.Channel(1) + bare.Length(), audio.Channel(1)));
    }
}

TEST_F(AudioFile, ReadsTheSystemsOwnSamples) {
    struct {
        char magic[4] = {'Y', 'A', 'F', '1'};
        int32_t reserved[8] = {}, rate = 48000, channels = 2, length = 3;
        float scale = 0.5;
        int32_t reserved_too[2] = {}, samples[6] = {INT32_MAX, 0, -INT32_MAX, 1 << 30, 2, 3};
    } file;
    const std::string bytes(reinterpret_cast<const char*>(&file), sizeof file);
    folder.Store("a.yaf", bytes);
    ExpectSame(Load("a.yaf"), {0.5, 0.25, 0, 0, -0.5, 0}, 2);
    folder.Store("a.yaf", bytes.substr(0, bytes.size() - 1));
    EXPECT_EQ(FailureOfLoading("a.yaf"), "Invalid file contents. Could not load samples.");
}

// With many channels, of which few are kept, and on the disk only with its ends.
TEST_F(AudioFile, ReadsAWAVOfMoreThanTwoGigabytes) {
    WriteWav(folder.path / "a.wav", {{0.25f}}, 44100);
    std::fstream file(folder.path / "a.wav", std::ios::in | std::ios::out | std::ios::binary);
    const auto put = [&](int64_t position, auto value) {
        file.seekp(position);
        file.write(reinterpret_cast<const char*>(&value), sizeof value);
    };
    constexpr uint32_t kChannels = 65535, kFrameSize = kChannels * sizeof(float), kLength = 8200;
    static_assert(int64_t{kFrameSize} * kLength > INT32_MAX);
    put(22, uint16_t{kChannels});
    put(54, kFrameSize * kLength);
    put(58 + int64_t{kFrameSize} * (kLength - 1), 0.5f);
    put(57 + int64_t{kFrameSize} * kLength, '\0');
    file.close();

    const auto audio = Load("a.wav");
    ASSERT_EQ(audio.Length(), kLength);
    EXPECT_EQ(audio.Channel(0)[0], 0.25f);
    EXPECT_EQ(audio.Channel(0)[kLength - 1], 0.5f);
}

// With the byte that fills it up.
TEST_F(AudioFile, ReadsTheSamplesBehindAChunkOfOddLength) {
    WriteWav(folder.path / "a.wav", {{0.5f, -0.25f}}, 44100);
    std::string file = folder.Stored("a.wav");
    folder.Store("a.wav", file.insert(file.find("data"), std::string("note\3\0\0\0abc\0", 12)));
    ExpectSame(Load("a.wav"), {0.5f, -0.25f}, 1);
}

// One such sample turned all that was filtered after it into NaN.
TEST_F(AudioFile, ReadsABrokenSampleAsSilence) {
    WriteWav(folder.path / "a.wav", {{0.5f, NAN, INFINITY, 0.25f, -INFINITY, 1e30f, -2}}, 44100);
    ExpectSame(Load("a.wav"), {0.5f, 0, 0, 0.25f, 0, 0, -2}, 1);
}

// Files that end too early or lie in one field of their header. "": they load all the same.
TEST_F(AudioFile, SaysWhatIsWrongWithADamagedFile) {
    const std::string invalid = "Invalid file contents. ", no_data = "Could not read required data from stream.";
    const std::string wave_format = invalid + "Invalid WAVe file format tag contents.";
    const std::string no_riff = invalid + "The stream is not a RIFF standard file.";
    const std::string wave_samples = invalid + "Could not load WAV samples.";
    const std::string no_aiff = invalid + "The stream is not an AIFF standard file.";
    const std::string aiff_samples = invalid + "Could not load AIFF samples.";
    const std::string yaf_header = invalid + "Invalid YAF header.", yaf_samples = invalid + "Could not load samples.";
    const std::string no_flac = "Could not load flac file.", too_long = "The audio file is too long.",
                      empty = "Empty audio file.";
    const std::string bits = "Invalid source bitrate.";
    const struct {
        std::string name, half;
        struct Field {
            int position, size;
            std::string zero, largest;
        };
        std::vector<Field> fields;
    } files[] = {
        {"a.wav",
         wave_samples,
         {{0, 4, no_riff, no_riff},
          {4, 4, "", ""},
          {8, 4, invalid + "Note a WAVe file.", invalid + "Note a WAVe file."},
          {16, 4, wave_format, wave_format},
          {20, 2, wave_format, wave_format},
          {22, 2, wave_format, empty},
          {24, 4, wave_format, wave_format},
          {28, 4, "", ""},
          {32, 2, "", wave_format},
          {34, 2, wave_format, bits},
          {36, 4, invalid + "No chunk identifier found.", invalid + "No chunk identifier found."},
          {40, 4, invalid + "Invalid data chunk length.", wave_samples},
          {40, 3, invalid + "Invalid data chunk length.", wave_samples}}},
        {"a.aif",
         aiff_samples,
         {{0, 4, no_aiff, no_aiff},
          {4, 4, "", ""},
          {8, 4, no_aiff, no_aiff},
          {16, 4, no_aiff, no_data},
          {20, 2, no_aiff, empty},
          {22, 4, "", ""},
          {26, 2, bits, bits},
          {28, 10, no_aiff, no_aiff},
          {42, 4, aiff_samples, aiff_samples},
          {46, 4, "", aiff_samples},
          {50, 4, "", ""}}},
        {"a.flac",
         no_flac,
         {{0, 4, no_flac, no_flac},
          {4, 4, no_flac, no_flac},
          {18, 2, no_flac, ""},        // the rate
          {21, 5, no_flac, too_long},  // the number of samples
          {26, 16, "", no_flac}}},     // the check sum; zeros: there is none
        {"a.yaf",
         yaf_samples,
         {{0, 4, yaf_header, yaf_header},
          {36, 4, yaf_header, yaf_header},
          {40, 4, yaf_header, yaf_header},
          {44, 4, yaf_header, yaf_header},
          {44, 3, yaf_header, yaf_samples},
          {48, 4, "", yaf_header}}},
    };
    for (const char* name : {"a.wav", "a.aif", "a.flac"}) MakeTones(name, 44100, "-b 16 --comment ''");
    std::string own(60 + 4000, 0);
    const int32_t numbers[] = {44100, 1, 1000};
    own.replace(0, 4, "YAF1");
    std::memcpy(own.data() + 36, numbers, sizeof numbers);
    folder.Store("a.yaf", own);

    rusage before, after;
    getrusage(RUSAGE_SELF, &before);
    for (const auto& file : files) {
        const std::string whole = folder.Stored(file.name);
        const auto expect = [&](const std::string& contents, const std::string& failure) {
            folder.Store("damaged" + file.name, contents);
            EXPECT_EQ(FailureOfLoading("damaged" + file.name), failure) << file.name;
        };
        expect(whole, "");
        expect(whole.substr(0, whole.size() / 2), file.half);
        for (const auto& field : file.fields) {
            SCOPED_TRACE(field.position);
            std::string damaged = whole;
            expect(damaged.replace(field.position, field.size, field.size, '\0'), field.zero);
            expect(damaged.replace(field.position, field.size, field.size, '\xFF'), field.largest);
        }
    }
    getrusage(RUSAGE_SELF, &after);
    EXPECT_LT(after.ru_maxrss - before.ru_maxrss, 64 * 1024) << "kB";
}

TEST_F(AudioFile, ReadsWhatIsLeftOfADamagedMP3) {
    MakeTones("tones.wav", 44100, "-b 16");
    Run("lame --quiet -b 128 tones.wav a.mp3");
    const int32_t length = Load("a.mp3").Length();
    const std::string whole = folder.Stored("a.mp3");
    folder.Store("half.mp3", whole.substr(0, whole.size() / 2));
    EXPECT_NEAR(Load("half.mp3").Length(), length / 2, 3000);
    folder.Store("no.mp3", std::string(5000, 'x'));
    EXPECT_EQ(FailureOfLoading("no.mp3"), "Invalid file contents. Error initializing MPEG decoder.");
    folder.Store("moment.mp3", whole.substr(0, 3000) + std::string(5000, 'x'));
    EXPECT_EQ(FailureOfLoading("moment.mp3"), "Invalid file contents. Error decompressing MPEG stream.");
    folder.Store("tag.mp3", std::string("ID3\4\0\0\x7F\x7F\x7F\x7F", 10) + whole);
    EXPECT_EQ(FailureOfLoading("tag.mp3"), "Invalid file contents. Error initializing MPEG decoder.");
    folder.Store("wave.mp3", std::string("RIFF____WAVEfmt \xFF\xFF\xFF\xFF", 20) + whole);
    EXPECT_EQ(FailureOfLoading("wave.mp3"), "Invalid file contents. Invalid MPEG header in WAVe file.");
    folder.Store("program.mp3", std::string("\0\0\1\xBA", 4) + whole);
    EXPECT_EQ(FailureOfLoading("program.mp3"), "Invalid file contents. MPEG stream header error.");
}

TEST_F(AudioFile, ReadsAnMP3BeyondItsDamagedSpots) {
    Run("sox -V1 -R -r 44100 -n -b 16 -c 2 tones.wav synth 10 sine 300 sine 500 gain -6");
    Run("lame --quiet -b 128 tones.wav a.mp3");
    const int32_t length = Load("a.mp3").Length();
    std::string damaged = folder.Stored("a.mp3");
    for (const size_t position : {40'000, 90'000}) damaged.replace(position, 2048, 2048, '\0');
    folder.Store("damaged.mp3", damaged);
    EXPECT_NEAR(Load("damaged.mp3").Length(), length, 0.5 * 44100);

    // another recording behind the first one, at another rate
    Run("sox -V1 -R -r 22050 -n -b 16 -c 1 mono.wav synth 3 sine 300");
    Run("lame --quiet -b 64 mono.wav b.mp3");
    folder.Store("joined.mp3", folder.Stored("a.mp3") + folder.Stored("b.mp3") + folder.Stored("a.mp3"));
    const auto joined = Load("joined.mp3");
    EXPECT_EQ(joined.sample_rate, 44100);
    EXPECT_NEAR(joined.Length(), 2 * length, 0.2 * 44100);

    Run("sox -V1 tones.wav tones.aiff");
    const std::string others[] = {folder.Stored("tones.wav"), folder.Stored("tones.aiff"), "\xFF\xF1, plain AAC",
                                  std::string("\0\0\0 ftypM4A ", 12)};
    for (const std::string& other : others) {
        folder.Store("other.mp3", other);
        EXPECT_EQ(FailureOfLoading("other.mp3"),
                  "Invalid file contents. This is not an MP3 file, whatever its name says.");
    }
}

TEST_F(AudioFile, AMPEGPacketThatIsShorterThanItsHeaderEndsTheStream) {
    YMemoryStream stream(std::string_view("\0\0\1\xBA\0\0\1\xC0\0\0\x80\0\xFF", 13));
    YAudioSampleBuffer audio;
    EXPECT_EQ(FailureOf([&] { audio.LoadMPEG(stream); }), "Invalid file contents. MPEG stream header error.");
}

// FLAC packs hours of silence into some kilobytes.
TEST_F(AudioFile, RefusesMoreThanAHostHasRoomFor) {
    MakeTones("a.flac", 44100, "-b 16", 8);
    std::string flac = folder.Stored("a.flac");
    folder.Store("a.flac", flac.replace(22, 4, "\x08\0\0\0", 4));  // samples of a channel: 50 minutes
    EXPECT_EQ(FailureOfLoading("a.flac"), "The audio file is too long.");
}

TEST_F(AudioFile, APipeIsRefusedInsteadOfAwaited) {
    mkfifo((folder.path / "pipe.wav").c_str(), 0600);
    std::filesystem::create_symlink("pipe.wav", folder.path / "link.wav");
    for (const std::string name : {"pipe.wav", "link.wav"}) {
        EXPECT_EQ(FailureOfLoading(name), (folder.path / name).native() + " is not a file that can be read.");
    }
}

// As "arecord -f S24_LE" writes them. Read as three bytes each, they would be loud noise.
TEST_F(AudioFile, RefusesSamplesWithUnusedBytes) {
    MakeTones("a.wav", 44100, "-b 32 -t wavpcm");
    std::string wave = folder.Stored("a.wav");
    folder.Store("a.wav", wave.replace(34, 1, "\x18"));
    EXPECT_EQ(FailureOfLoading("a.wav"), "Invalid file contents. Invalid WAVe file format tag contents.");
}

TEST_F(AudioFile, RefusesWhatIsNoAudio) {
    folder.Store("notes.txt", "Dear diary");
    EXPECT_EQ(FailureOfLoading("notes.txt"), "Unknown audio format " + folder.Name("notes.txt").UTF8() + ".");
    MakeTones("a-law.wav", 44100, "-e a-law");
    EXPECT_EQ(FailureOfLoading("a-law.wav"), "Invalid file contents. Invalid WAVe file format tag contents.");
    MakeTones("compressed.aiff", 44100, "-b 16 -t aifc");
    EXPECT_EQ(FailureOfLoading("compressed.aiff"), "Invalid file contents. The stream is not an AIFF standard file.");
    MakeTones("slow.flac", 8000, "-b 16");
    EXPECT_EQ(FailureOfLoading("slow.flac"), "Could not load flac file.");
}

TEST_F(AudioFile, ReadsWhatTheTestHostWrites) {
    const Audio audio = {{0, 0.25f, -1}, {1, 1e-9f, 0}};
    WriteWav(folder.path / "a.wav", audio, 88200);
    const auto loaded = Load("a.wav");
    EXPECT_EQ(loaded.sample_rate, 88200);
    ExpectSame(loaded, {0, 1, 0.25f, 1e-9f, -1, 0}, 2);
    ExpectSame(loaded, Reference("a.wav"), 2);
}

}  // namespace
