#include <FLAC/stream_encoder.h>
#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <numbers>
#include <numeric>
#include <string>
#include <vector>

#include "TestFiles.h"
#include "foundation/RException.h"
#include "streams/RMemoryStream.h"
#include "streams/TestDisk.h"
#include "streams/audiofiles/RSampleBuffer.h"

namespace {

using Loader = void (*)(RAudioSample&, RStream&);

RString PathOf(const std::string& name) {
    return RString::FromUTF8(GetTestFile(name));
}

std::string BytesOf(const std::string& name) {
    return Contents(PathOf(name));
}

void Load(RAudioSample& sample, Loader loader, const std::string& bytes) {
    RMemoryStream stream;
    stream.AttachBuffer(bytes.data(), static_cast<int32_t>(bytes.size()));
    loader(sample, stream);
}

// Returns the error of a loader, and expects that the old sound is still there.
std::string MessageOf(Loader loader, const std::string& bytes) {
    RAudioSample sample;
    sample.SetFormat(2, 8000, 10, true);
    try {
        Load(sample, loader, bytes);
    } catch (const RException& exception) {
        EXPECT_EQ(sample.GetLength(), 10);
        EXPECT_EQ(sample.rate, 8000);
        return exception.GetMessageText().ConvertToUTF8();
    }
    return "nothing thrown";
}

std::string Number(int64_t value, int size = 4) {
    std::string bytes;
    for (int i = 0; i < size; ++i)
        bytes += static_cast<char>(value >> 8 * i);
    return bytes;
}

std::string BigNumber(int64_t value, int size = 4) {
    const std::string bytes = Number(value, size);
    return {bytes.rbegin(), bytes.rend()};
}

std::string With(std::string bytes, size_t position, const std::string& replacement) {
    return bytes.replace(position, replacement.size(), replacement);
}

std::vector<float> ChannelOf(const RAudioSample& sample, int32_t channel) {
    const float* const samples = sample.GetChannel(channel);
    return {samples, samples + sample.GetLength()};
}

// Returns the tone that files/make puts into every file.
double Tone(int32_t channel, int32_t frame) {
    return 0.5 * std::sin(2 * std::numbers::pi * 441 * (channel + 1) * frame / 44100);
}

void ExpectTone(const RAudioSample& sample, int32_t length, double tolerance) {
    EXPECT_EQ(sample.rate, 44100);
    ASSERT_EQ(sample.GetLength(), length);
    for (int32_t channel = 0; channel < sample.GetChannelCount(); ++channel) {
        const float* const samples = sample.GetChannel(channel);
        EXPECT_EQ(samples[-1], 0);
        EXPECT_EQ(samples[length], 0);
        double worst = 0;
        for (int32_t frame = 0; frame < length; ++frame)
            worst = std::max(worst, std::abs(samples[frame] - Tone(channel, frame)));
        EXPECT_LT(worst, tolerance) << "channel " << channel;
    }
}

// Returns the tone as libFLAC packs it: the header of the file, and frames of 100 samples.
std::vector<std::string> MakeFlacPieces(int32_t bits, int32_t length, uint32_t channelCount, uint32_t rate,
                                        uint64_t claimedLength) {
    std::vector<int32_t> values;
    for (int32_t frame = 0; frame < length; ++frame)
        for (int32_t channel = 0; channel < static_cast<int32_t>(channelCount); ++channel)
            values.push_back(
                static_cast<int32_t>(std::lround(Tone(channel, frame) * std::ldexp(1.0, bits - 1))));
    FLAC__StreamEncoder* const encoder = FLAC__stream_encoder_new();
    FLAC__stream_encoder_set_channels(encoder, channelCount);
    FLAC__stream_encoder_set_bits_per_sample(encoder, static_cast<uint32_t>(bits));
    FLAC__stream_encoder_set_sample_rate(encoder, rate);
    FLAC__stream_encoder_set_streamable_subset(encoder, false);
    FLAC__stream_encoder_set_blocksize(encoder, 100);
    FLAC__stream_encoder_set_total_samples_estimate(encoder, claimedLength);
    std::vector<std::string> pieces(1);
    const auto write = [](const FLAC__StreamEncoder*, const FLAC__byte* data, size_t count,
                          uint32_t sampleCount, uint32_t, void* target) {
        auto& written = *static_cast<std::vector<std::string>*>(target);
        if (sampleCount > 0) written.emplace_back();
        written.back().append(reinterpret_cast<const char*>(data), count);
        return FLAC__STREAM_ENCODER_WRITE_STATUS_OK;
    };
    EXPECT_EQ(FLAC__stream_encoder_init_stream(encoder, write, nullptr, nullptr, nullptr, &pieces),
              FLAC__STREAM_ENCODER_INIT_STATUS_OK);
    EXPECT_TRUE(
        FLAC__stream_encoder_process_interleaved(encoder, values.data(), static_cast<uint32_t>(length)));
    FLAC__stream_encoder_finish(encoder);
    FLAC__stream_encoder_delete(encoder);
    return pieces;
}

std::string Join(const std::vector<std::string>& pieces) {
    return std::accumulate(pieces.begin(), pieces.end(), std::string());
}

std::string MakeFlac(int32_t bits, uint32_t channelCount = 2, uint32_t rate = 44100,
                     uint64_t claimedLength = 500) {
    return Join(MakeFlacPieces(bits, 500, channelCount, rate, claimedLength));
}

// Returns a file in which one frame has another format than the others.
std::string MakeMixedFlac(int32_t bits, uint32_t channelCount) {
    std::vector<std::string> pieces = MakeFlacPieces(16, 500, 2, 44100, 500);
    pieces[3] = MakeFlacPieces(bits, 500, channelCount, 44100, 500)[3];
    return Join(pieces);
}

constexpr char flacError[] = "Could not load flac file.";

}  // namespace

TEST(RSampleBuffer, LoadsWhatOtherProgramsWrite) {
    struct Case {
        const char* name;
        int32_t length;
        int32_t bits;
        bool isFloat;
        double tolerance;
    };
    // 8-bit WAV files have their zero half a step off.
    for (const Case& expected : std::initializer_list<Case>{{"8.wav", 500, 8, false, 2.0 / 128},
                                                            {"16.wav", 500, 16, false, 1.0 / 32767},
                                                            {"24.wav", 500, 24, false, 1e-6},
                                                            {"32.wav", 500, 32, false, 1e-6},
                                                            {"float.wav", 500, 32, true, 1e-6},
                                                            {"8.aiff", 500, 8, false, 1.0 / 127},
                                                            {"16.aiff", 500, 16, false, 1.0 / 32767},
                                                            {"24.aiff", 500, 24, false, 1e-6},
                                                            {"32.aiff", 500, 32, false, 1e-6},
                                                            {"16.flac", 500, 16, true, 1.0 / 32767},
                                                            {"tone.mp3", 6000, 16, true, 0.04}}) {
        SCOPED_TRACE(expected.name);
        RAudioSample sample;
        RSampleBuffer::LoadFile(sample, PathOf(expected.name));
        EXPECT_EQ(sample.GetChannelCount(), 2);
        EXPECT_EQ(sample.bits, expected.bits);
        EXPECT_EQ(sample.isFloatSource, expected.isFloat);
        ExpectTone(sample, expected.length, expected.tolerance);
    }
}

TEST(RSampleBuffer, LoadsFlacOfAnyResolutionAndEveryChannel) {
    for (const int32_t bits : {8, 12, 16, 20, 24, 32}) {
        SCOPED_TRACE(bits);
        RAudioSample sample;
        Load(sample, RSampleBuffer::LoadFLAC, MakeFlac(bits));
        EXPECT_EQ(sample.bits, bits);
        ExpectTone(sample, 500, std::ldexp(1.0, 1 - bits) + 1e-6);
    }
    RAudioSample surround;
    Load(surround, RSampleBuffer::LoadFLAC, MakeFlac(16, 8));
    EXPECT_EQ(surround.GetChannelCount(), 8);
    ExpectTone(surround, 500, 1.0 / 32767);
}

// At least three of the five frames are unchanged, and at their old positions.
TEST(RSampleBuffer, ADamagedFlacFrameIsSilent) {
    const std::string bytes = MakeFlac(16);
    RAudioSample sample;
    for (size_t place = bytes.size() / 2; place < bytes.size() / 2 + 40; ++place) {
        SCOPED_TRACE(place);
        Load(sample, RSampleBuffer::LoadFLAC, With(bytes, place, std::string(1, ~bytes[place])));
        ASSERT_EQ(sample.GetLength(), 500);
        int32_t silent = 0;
        for (int32_t frame = 1; frame < 500; ++frame) {
            const float found = sample.GetChannel(0)[frame];
            if (found != 0)
                EXPECT_NEAR(found, Tone(0, frame), 1.0 / 32767);
            else if (std::abs(Tone(0, frame)) > 1e-3)
                ++silent;
        }
        EXPECT_GT(silent, 90);
        EXPECT_LT(silent, 201);
    }
}

// Memory for the length that a header claims could fill the computer.
TEST(RSampleBuffer, AFlacFileIsAsLongAsItsSound) {
    RAudioSample sample;
    for (const uint64_t claimedLength : {uint64_t{499}, uint64_t{1} << 35}) {
        Load(sample, RSampleBuffer::LoadFLAC, MakeFlac(16, 8, 44100, claimedLength));
        ExpectTone(sample, 500, 1.0 / 32767);
    }
    const std::string bytes = MakeFlac(16);
    Load(sample, RSampleBuffer::LoadFLAC, bytes.substr(0, bytes.size() - 1));
    ExpectTone(sample, 400, 1.0 / 32767);
}

TEST(RSampleBuffer, FindsMpegAudioBehindOtherData) {
    const std::string audio = BytesOf("tone.mp3");
    std::string wave = "RIFF" + Number(0) + "WAVEodd " + Number(3) + "abc" + '\0' + "data";
    wave += Number(static_cast<int64_t>(audio.size())) + audio + "LIST" + Number(2000) + std::string(2000, 7);
    const std::string tag = std::string("ID3\3\0\0\0\0\x20\0", 10) + std::string(4096, '\xFF');
    for (const std::string& bytes :
         {tag + audio, std::string(100, 'x') + audio,
          "INFO" + BigNumber(2000) + std::string(2000, 'x') + audio, wave, audio + std::string(5000, 'x')}) {
        RAudioSample sample;
        Load(sample, RSampleBuffer::LoadMP3, bytes);
        ExpectTone(sample, 6000, 0.04);
    }
}

// Many files have bytes that look like the start of a frame. These are no sound, but also no reason to refuse
// a file with real frames around them.
TEST(RSampleBuffer, AcceptsMpegFramesOnlyInARow) {
    const std::string frame = std::string("\xFF\xFB\x90\x00", 4) + std::string(413, 'x');
    std::string junk(300, 'x');
    for (int i = 0; i < 20; ++i)
        junk += frame + std::string(300, 'x');
    EXPECT_EQ(MessageOf(RSampleBuffer::LoadMP3, frame + frame + junk),
              "Invalid file contents. Error decompressing MPEG stream.");

    const std::string audio = BytesOf("tone.mp3").substr(417);
    std::string longAudio;
    for (int i = 0; i < 5; ++i)
        longAudio += audio;
    RAudioSample whole, damaged;
    Load(whole, RSampleBuffer::LoadMP3, longAudio + longAudio);
    Load(damaged, RSampleBuffer::LoadMP3, longAudio + junk + longAudio + junk);
    EXPECT_EQ(damaged.GetLength(), whole.GetLength());
}

// Films lack the header that says where the sound begins, so the 1105 samples of the decoder's delay remain.
TEST(RSampleBuffer, LoadsMpegAudioOutOfFilms) {
    for (const char* const name : {"mpeg1.mpg", "mpeg2.mpg"}) {
        SCOPED_TRACE(name);
        RAudioSample sample;
        RSampleBuffer::LoadFile(sample, PathOf(name));
        ASSERT_GE(sample.GetLength(), 7105);
        double worst = 0;
        for (int32_t frame = 0; frame < 6000; ++frame)
            worst = std::max(worst, std::abs(sample.GetChannel(1)[frame + 1105] - Tone(1, frame)));
        EXPECT_LT(worst, 0.04);
    }
}

TEST(RSampleBuffer, LoadsLongMpegAudioToItsEnd) {
    const std::string audio = BytesOf("tone.mp3").substr(417);  // without the header that has the length
    std::string bytes;
    for (int i = 0; i < 600; ++i)
        bytes += audio;
    RAudioSample once, sample;
    Load(once, RSampleBuffer::LoadMP3, audio);
    Load(sample, RSampleBuffer::LoadMP3, bytes);
    EXPECT_EQ(sample.GetLength(), 600 * once.GetLength());
    EXPECT_GT(sample.GetLength(), 60 * 44100);
}

TEST(RSampleBuffer, LoadsOurOwnFormat) {
    const std::string header = "RAF1" + std::string(32, 'x') + Number(48000) + Number(2) + Number(3) +
                               Number(std::bit_cast<int32_t>(0.5f)) + std::string(8, 'x');
    const std::string samples = Number(INT32_MAX) + Number(0) + Number(INT32_MIN) + Number(1 << 30) +
                                Number(-(1 << 30)) + Number(1 << 29);
    RAudioSample sample;
    Load(sample, RSampleBuffer::LoadRAF, header + samples);
    EXPECT_EQ(sample.rate, 48000);
    EXPECT_EQ(sample.bits, 32);
    EXPECT_EQ(sample.scale, 0.5f);
    EXPECT_EQ(ChannelOf(sample, 0), (std::vector<float>{0.5f, 0.0f, -0.5f}));
    EXPECT_EQ(ChannelOf(sample, 1), (std::vector<float>{0.25f, -0.25f, 0.125f}));

    const auto messageOf = [](const std::string& bytes) { return MessageOf(RSampleBuffer::LoadRAF, bytes); };
    EXPECT_EQ(messageOf(header.substr(1)), "Invalid file contents. No RAF header found.");
    EXPECT_EQ(messageOf(header + samples.substr(1)), "Invalid file contents. Could not load samples.");
    EXPECT_EQ(messageOf(With(header, 44, Number(INT32_MAX)) + samples),
              "Invalid file contents. Could not load samples.");
    for (const size_t field : {0, 36, 40, 44})
        for (const int32_t value : {0, -1})
            EXPECT_EQ(messageOf(With(header, field, Number(value)) + samples),
                      "Invalid file contents. Invalid RAF header.");
    EXPECT_EQ(messageOf(With(header, 40, Number(9)) + samples), "Invalid file contents. Invalid RAF header.");
}

TEST(RSampleBuffer, ReadsTheChunksOfWaveAndAiffFiles) {
    const std::string wave = "RIFF" + Number(0) + "WAVE" + "LIST" + Number(11) + std::string(12, 'x') +
                             "fmt " + Number(18) + Number(1, 2) + Number(1, 2) + Number(8000) +
                             std::string(6, 'x') + Number(16, 2) + "xx" + "data" + Number(5) +
                             Number(16384, 2) + Number(-32768, 2) + "x";
    RAudioSample sample;
    Load(sample, RSampleBuffer::LoadWAV, wave);
    EXPECT_EQ(sample.rate, 8000);
    EXPECT_EQ(ChannelOf(sample, 0), (std::vector<float>{16384 * 3.0518509e-05f, -32768 * 3.0518509e-05f}));

    // A rate of 22050.5, and a gap before the samples.
    const std::string aiff = "FORM" + BigNumber(0) + "AIFF" + "odd " + BigNumber(3) + "abc" + '\0' + "COMM" +
                             BigNumber(19) + BigNumber(1, 2) + BigNumber(2) + BigNumber(16, 2) +
                             BigNumber(0x400D, 2) + BigNumber(0xAC45000000000000, 8) + "x" + '\0' + "SSND" +
                             BigNumber(16) + BigNumber(4) + BigNumber(0) + "hole" + BigNumber(16384, 2) +
                             BigNumber(-1, 2);
    Load(sample, RSampleBuffer::LoadAIFF, aiff);
    EXPECT_EQ(sample.rate, 22051);
    EXPECT_EQ(ChannelOf(sample, 0), (std::vector<float>{16384 * 3.0518509e-05f, -3.0518509e-05f}));
}

TEST(RSampleBuffer, RefusesHeadersThatLie) {
    const std::string wave = BytesOf("16.wav");   // the format's body begins at 20, the data's size is at 40
    const std::string aiff = BytesOf("16.aiff");  // COMM's body is at 54, SSND's size at 76
    const std::string flac = MakeFlac(16);        // rate, channels and length are in the bytes from 18 on
    const std::string mpeg = BytesOf("tone.mp3");
    const std::string prefix = "Invalid file contents. ";
    struct Case {
        Loader loader;
        std::string bytes;
        std::string message;
    };
    const Loader loadWAV = RSampleBuffer::LoadWAV, loadAIFF = RSampleBuffer::LoadAIFF,
                 loadFLAC = RSampleBuffer::LoadFLAC, loadMP3 = RSampleBuffer::LoadMP3;
    const std::string wrongFormat = prefix + "Invalid WAVe file format tag contents.";
    const std::string noMore = "Could not read required data from stream.";
    const std::string wrongAiff = prefix + "Could not load AIFF samples.";
    for (const auto& [loader, bytes, message] : std::initializer_list<Case>{
             {loadWAV, wave.substr(0, 11), prefix + "No WAVe header found."},
             {loadWAV, With(wave, 0, "RIFX"), prefix + "The stream is not a RIFF standard file."},
             {loadWAV, With(wave, 8, "AVI "), prefix + "Note a WAVe file."},
             {loadWAV, wave.substr(0, 36), prefix + "No chunk identifier found."},
             {loadWAV, wave.substr(0, 30), prefix + "No format chunk found."},
             {loadWAV, With(wave, 16, Number(15)), prefix + "No format chunk found."},
             {loadWAV, With(wave, 12, "abcd"), prefix + "No format chunk found."},
             {loadWAV, With(wave, 20, Number(65534, 2)), wrongFormat},  // without the actual format
             {loadWAV, With(wave, 20, Number(2, 2)), wrongFormat},
             {loadWAV, With(wave, 22, Number(0, 2)), wrongFormat},
             {loadWAV, With(wave, 22, Number(9, 2)), wrongFormat},
             {loadWAV, With(wave, 24, Number(0)), wrongFormat},
             {loadWAV, With(wave, 34, Number(12, 2)), "Invalid source bitrate."},
             {loadWAV, wave.substr(0, 42), prefix + "No data chunk length found."},
             {loadWAV, With(wave, 40, Number(0)), prefix + "Invalid data chunk length."},
             {loadWAV, With(wave, 40, Number(-1)), prefix + "Invalid data chunk length."},
             {loadWAV, wave.substr(0, 100), prefix + "Could not load WAV samples."},
             {loadWAV, With(wave, 36, "abcd").substr(0, 42), prefix + "No unknown chunk length found."},
             {loadWAV, With(With(wave, 36, "abcd"), 40, Number(-1)), prefix + "No chunk identifier found."},

             {loadAIFF, aiff.substr(0, 3), noMore},
             {loadAIFF, With(aiff, 0, "RIFF"), prefix + "The stream is not an AIFF standard file."},
             {loadAIFF, With(aiff, 8, "AIFC"), prefix + "The stream is not an AIFF standard file."},
             {loadAIFF, With(aiff, 50, BigNumber(17)), noMore},
             {loadAIFF, With(aiff, 46, "abcd"), wrongAiff},
             {loadAIFF, With(aiff, 54, BigNumber(0, 2)), wrongAiff},
             {loadAIFF, With(aiff, 54, BigNumber(9, 2)), wrongAiff},
             {loadAIFF, With(aiff, 62, BigNumber(0x7FFF, 2)), wrongAiff},
             {loadAIFF, With(aiff, 62, BigNumber(0xC00E, 2)), wrongAiff},
             {loadAIFF, With(aiff, 60, BigNumber(12, 2)), "Invalid source bitrate."},
             {loadAIFF, aiff.substr(0, aiff.size() - 1), wrongAiff},
             {loadAIFF, With(aiff, 76, BigNumber(-1)).substr(0, 100), wrongAiff},
             {loadAIFF, With(aiff, 72, "abcd"), noMore},

             {loadFLAC, "", flacError},
             {loadFLAC, wave, flacError},
             {loadFLAC, MakeFlac(16, 2, 8000), flacError},
             {loadFLAC, MakeFlac(16, 2, 44100, 0), flacError},
             {loadFLAC, MakeMixedFlac(16, 1), flacError},
             {loadFLAC, MakeMixedFlac(24, 2), flacError},

             {loadMP3, "", prefix + "Error initializing MPEG decoder."},
             {loadMP3, std::string(5000, 'x'), prefix + "Error initializing MPEG decoder."},
             {loadMP3, std::string("\0\0\1\xBAxyz", 7), prefix + "MPEG stream header error."},
             {loadMP3, wave.substr(0, 36), prefix + "Invalid MPEG header in WAVe file."},
             {loadMP3, "INFO" + BigNumber(-1) + mpeg, prefix + "Invalid MPEG header in WAVe file."},
         })
        EXPECT_EQ(MessageOf(loader, bytes), message);
}

TEST(RSampleBuffer, ChoosesTheReaderByExtension) {
    const TestDisk disk;
    const auto load = [&](const RString& name, const std::string& bytes) -> std::string {
        RFile::Save(disk / name,
                    [&](RStream& file) { file.Write(bytes.data(), static_cast<int32_t>(bytes.size())); });
        RAudioSample sample;
        try {
            RSampleBuffer::LoadFile(sample, disk / name);
        } catch (const RException& exception) {
            return exception.GetMessageText().ConvertToUTF8();
        }
        return "loaded";
    };
    const std::string wave = BytesOf("16.wav"), aiff = BytesOf("16.aiff"), flac = MakeFlac(16);
    EXPECT_EQ(load("x.WAV", wave), "loaded");
    EXPECT_EQ(load("x.Aiff", aiff), "loaded");
    EXPECT_EQ(load("x.aifc", aiff), "loaded");
    EXPECT_EQ(load("x.Flac", flac), "loaded");
    EXPECT_EQ(load("x.mp3", wave), "Invalid file contents. Error initializing MPEG decoder.");
    EXPECT_EQ(load("x.raf", wave), "Invalid file contents. Invalid RAF header.");

    for (const std::string& bytes : {wave, aiff, flac, BytesOf("tone.mp3")})
        EXPECT_EQ(load("x.snd", bytes), "loaded");
    EXPECT_EQ(load("x.snd", "no sound"), "Unknown audio format " + (disk / "x.snd").ConvertToUTF8() + ".");
    EXPECT_EQ(load("x.wav", With(wave, 40, Number(3))), "Empty audio file.");

    RAudioSample sample;
    EXPECT_THROW(RSampleBuffer::LoadFile(sample, disk / "missing.wav"), RException);
}

TEST(RAudioSample, ConvertsEachSampleFormat) {
    struct Case {
        int32_t bits;
        bool isFloat;
        std::string bytes;
        std::vector<float> samples;
    };
    constexpr float step16 = 3.0518509e-05f, step24 = 1.1920930e-07f;
    const auto infinity = Number(0x7F800000), notANumber = Number(0x7FC00000);
    for (const auto& [bits, isFloat, bytes, samples] : std::initializer_list<Case>{
             {8, false, std::string("\x7F\0\xFF", 3), {0, -1, 128 * 0.007874016f}},
             {16, false, Number(32767, 2) + Number(-32768, 2) + "x", {1, -32768 * step16}},
             {24,
              false,
              Number(8388607, 3) + Number(-8388608, 3) + "xx",
              {8388607 * step24, -8388608 * step24}},
             {32, false, Number(1 << 30) + Number(INT32_MIN), {0.50000006f, -1.0000001f}},
             {32, true, Number(0x3F000000) + infinity + notANumber + Number(0x40000000), {0.5f, 0, 0, 2}}}) {
        SCOPED_TRACE(bits);
        for (const int32_t channelCount : {1, 2, 3}) {
            // Each value once for every channel.
            std::string frames;
            const auto size = static_cast<size_t>(bits / 8);
            for (size_t place = 0; place + size <= bytes.size(); place += size)
                for (int32_t channel = 0; channel < channelCount; ++channel)
                    frames += bytes.substr(place, size);
            frames += bytes.substr(bytes.size() / size * size);
            RAudioSample sample;
            sample.SetFromInterleaved(frames.data(), static_cast<int32_t>(frames.size()), bits, channelCount,
                                      isFloat);
            for (int32_t channel = 0; channel < channelCount; ++channel) {
                ASSERT_EQ(sample.GetLength(), static_cast<int32_t>(samples.size()));
                for (int32_t i = 0; i < sample.GetLength(); ++i)
                    EXPECT_FLOAT_EQ(sample.GetChannel(channel)[i], samples[static_cast<size_t>(i)]);
            }
        }
    }
    RAudioSample sample;
    EXPECT_THROW(sample.SetFromInterleaved("abc", 3, 12, 1, false), RException);
    EXPECT_THROW(sample.SetFromInterleaved("abc", 3, 8, 0, false), RException);
}

TEST(RAudioSample, CopiesTheSoundButNotTheName) {
    RAudioSample original, copy;
    original.SetFormat(2, 96000, 1000, true);
    original.GetChannel(1)[999] = 0.5f;
    original.bits = 24;
    original.name = "original";
    copy.name = "copy";
    copy.Assign(original);
    copy.Assign(copy);
    EXPECT_EQ(copy.GetChannelCount(), 2);
    EXPECT_EQ(copy.rate, 96000);
    EXPECT_EQ(copy.bits, 24);
    EXPECT_EQ(copy.name, RString("copy"));
    EXPECT_EQ(ChannelOf(copy, 1), ChannelOf(original, 1));
    EXPECT_NE(copy.GetChannel(1), original.GetChannel(1));

    const float* const channel = copy.GetChannel(1);
    copy.SetFormat(2, 96000, 1000, false);
    EXPECT_EQ(copy.GetChannel(1), channel);
    EXPECT_EQ(channel[999], 0.5f);
    copy.SetFormat(2, 96000, 1000, true);
    EXPECT_EQ(channel[999], 0);
    EXPECT_THROW(copy.SetSize(9, 1), RException);

    copy.Assign(RAudioSample());
    EXPECT_TRUE(copy.IsEmpty());
}
