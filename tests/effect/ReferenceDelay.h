#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numbers>
#include <string>
#include <utility>
#include <vector>

#include "effect/TestDelay.h"

// A plain implementation of the delay to compare with: in double precision, sample by sample, and with
// everything that was ever written into a delay line still at hand. It reads the settings of the delay that
// is tested.
class ReferenceDelay {
public:
    explicit ReferenceDelay(const TestDelay& theDelay) : delay(theDelay) {}

    // Parameters that change while sound plays, by id. Each function returns the factor at a frame; for
    // "Freeze", 1 means frozen.
    std::map<std::string, std::function<double(int32_t)>> curves;

    Sound Play(const Sound& input) const {
        const bool isFiltered = !IsOn("FilterMode");
        Sound source = input;
        if (isFiltered) {
            for (auto& channel : source) {
                Biquad lowPass = MakeLowPass(), highPass = MakeHighPass();
                for (float& sample : channel)
                    sample = static_cast<float>(highPass.Tick(lowPass.Tick(sample)));
            }
        }
        Sound sum = MakeSilence(static_cast<int32_t>(input.size()), static_cast<int32_t>(input[0].size()));
        for (const std::string tap : {"", "1"}) {
            if (!IsOn("tap" + tap)) continue;
            const bool isSerial = !tap.empty() && IsOn("tap") && IsOn("DelayMode");
            const Sound echoes = PlayTap(tap, isSerial ? sum : source);
            for (size_t channel = 0; channel < sum.size(); ++channel)
                for (size_t i = 0; i < sum[channel].size(); ++i)
                    sum[channel][i] += echoes[channel][i];
        }
        return sum;
    }

private:
    static constexpr double rate = 48000;

    struct Biquad {
        double Tick(double x) {
            if (!isOn) return x;
            const double y = std::clamp(b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2, -limit, limit);
            x2 = std::exchange(x1, x);
            y2 = std::exchange(y1, y);
            return y;
        }

        bool isOn = false;
        double limit = 1e9;
        double b0 = 0, b1 = 0, b2 = 0, a1 = 0, a2 = 0;
        double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    };

    double Get(const std::string& id) const { return delay.Get(id.c_str()).GetValue(); }
    bool IsOn(const std::string& id) const { return Get(id) != 0; }
    double At(const std::string& id, int32_t frame, double constant) const {
        const auto curve = curves.find(id);
        return curve == curves.end() ? constant : curve->second(frame);
    }

    // The filters of the audio-EQ cookbook. `sign` is -1 for a low-pass, 1 for a high-pass.
    Biquad MakeFilter(double frequency, double sign) const {
        const double angle = 2 * std::numbers::pi * frequency / rate;
        const double alpha = std::sin(angle) / (2 * (0.1 + 0.8 * Get("Resonance")));
        Biquad filter{.isOn = true};
        filter.b0 = filter.b2 = (1 + sign * std::cos(angle)) / 2 / (1 + alpha);
        filter.b1 = -sign * 2 * filter.b0;
        filter.a1 = -2 * std::cos(angle) / (1 + alpha);
        filter.a2 = (1 - alpha) / (1 + alpha);
        return filter;
    }
    Biquad MakeLowPass() const {
        const double frequency = std::pow(10, Get("MaxFrequency"));
        return frequency < 19999 ? MakeFilter(frequency, -1) : Biquad();
    }
    Biquad MakeHighPass() const {
        const double frequency = std::pow(10, Get("MinFrequency"));
        return frequency > 21 ? MakeFilter(frequency, 1) : Biquad();
    }

    // Subtracts the slow mean of the clipped sound, so that no offset remains. Even and odd frames have a
    // mean each.
    struct Saturator {
        double Tick(double x, double amount) {
            const double bent =
                std::tanh(std::numbers::pi * std::clamp(x, -1.0, 1.0)) / std::tanh(std::numbers::pi);
            const double lost = std::clamp(bent - x, -1.0, 1.0);
            const double clipped = bent + 0.7 * lost * lost;
            double& mean = means[++frames % 2];
            mean += (1 - std::exp(-2 * std::numbers::pi * 10 * 2 / rate)) * (clipped - mean);
            return (1 - amount) * x + amount * (clipped - mean);
        }

        int32_t frames = 0;
        double means[2] = {};
    };

    Sound PlayTap(const std::string& tap, const Sound& input) const {
        const auto channels = input.size();
        const auto frames = static_cast<int32_t>(input[0].size());
        const bool isStereo = channels == 2;
        const int32_t mode = delay.Get(("mode" + tap).c_str()).GetIndex();  // Default, Classic, PingPong
        const bool isCrossing = isStereo && mode == 2;
        const auto length = std::max(1, static_cast<int32_t>(Get("delay" + tap) * rate));
        const auto left = static_cast<int32_t>(std::lround(Get("LeftOffset" + tap) * rate));
        const auto right = static_cast<int32_t>(std::lround(Get("RightOffset" + tap) * rate));
        const int32_t predelays[] = {std::max(1, left + std::max(0, -right)),
                                     std::max(1, right + std::max(0, -left))};

        std::vector<Biquad> highPasses(channels), lowPasses(channels);
        if (IsOn("FilterMode")) {
            std::fill(highPasses.begin(), highPasses.end(), MakeHighPass());
            std::fill(lowPasses.begin(), lowPasses.end(), MakeLowPass());
            for (size_t c = 0; c < channels; ++c)
                highPasses[c].limit = lowPasses[c].limit = 10;
        }

        std::vector<Saturator> saturators(channels);
        Sound written = MakeSilence(static_cast<int32_t>(channels), frames);
        Sound output = written;
        const auto read = [](const std::vector<float>& past, int32_t frame) {
            return frame < 0 ? 0.0 : past[static_cast<size_t>(frame)];
        };
        for (int32_t frame = 0; frame < frames; ++frame) {
            const double feedback = At("feedback" + tap, frame, std::pow(Get("feedback" + tap), 2));
            const double gain = At("gain" + tap, frame, std::pow(Get("gain" + tap), 2));
            const double side = At("panorama" + tap, frame, Get("panorama" + tap));
            const double hold = At("Freeze" + tap, frame, 0);
            const double toLeft[] = {side >= 0 ? (1 - side) * 2 * gain : 2 * gain,
                                     side >= 0 ? 0 : -side * 2 * gain};
            const double toRight[] = {side >= 0 ? side * 2 * gain : 0,
                                      side >= 0 ? 2 * gain : (1 + side) * 2 * gain};

            std::vector<double> in(channels), echo(channels);
            for (size_t c = 0; c < channels; ++c) {
                in[c] = read(input[c], frame - (isStereo ? predelays[c] : 0));
                echo[c] = read(written[c], frame - length);
            }
            if (isCrossing)
                in = {toLeft[0] * in[0] + toLeft[1] * in[1], toRight[0] * in[0] + toRight[1] * in[1]};

            for (size_t c = 0; c < channels; ++c) {
                double next = in[c] + feedback * echo[isCrossing ? 1 - c : c];
                if (mode == 0) next = feedback * (in[c] + echo[c]);
                next = lowPasses[c].Tick(highPasses[c].Tick(next));
                if (Get("Saturation") > 0) next = saturators[c].Tick(next, Get("Saturation"));
                written[c][static_cast<size_t>(frame)] =
                    static_cast<float>((1 - hold) * next + hold * echo[c]);
            }

            const auto now = static_cast<size_t>(frame);
            for (size_t c = 0; c < channels; ++c)
                output[c][now] = static_cast<float>(isCrossing ? echo[c] : gain * echo[c]);
            if (isStereo && !isCrossing) {
                output[0][now] = static_cast<float>(toLeft[0] * echo[0] + toLeft[1] * echo[1]);
                output[1][now] = static_cast<float>(toRight[0] * echo[0] + toRight[1] * echo[1]);
            }
        }
        return output;
    }

    const TestDelay& delay;
};
