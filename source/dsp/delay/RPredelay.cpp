#include "dsp/delay/RPredelay.h"

#include <algorithm>
#include <cmath>

void RPredelay::Prepare(double sampleRate, bool isUsed) {
    constexpr double shortestGlideSeconds = 0.01;
    shortestGlide = std::max(1, static_cast<int32_t>(shortestGlideSeconds * sampleRate));
    tape.Prepare(2, isUsed ? 1 : 0);
    Reset();
}

void RPredelay::Reset(bool isInSound) noexcept {
    tape.Reset();
    framesToFade = isInSound ? shortestGlide : 0;
    isBlank = true;
    for (Head& head : heads)
        head.Resize(head.target, 0);
}

void RPredelay::Resize(int32_t left, int32_t right) noexcept {
    if (!isBlank) tape.Expect(std::max(left, right));
    heads[0].Resize(left, isBlank ? 0 : shortestGlide);
    heads[1].Resize(right, isBlank ? 0 : shortestGlide);
}

void RPredelay::Head::Resize(int32_t frames, int32_t shortest) noexcept {
    frames = std::max(frames, 1);
    if (frames == target && shortest > 0) return;
    target = frames;
    const double way = target - age;
    framesLeft = shortest > 0 ? std::max(shortest, static_cast<int32_t>(2 * std::abs(way))) : 0;
    if (framesLeft > 0)
        step = RTape::RoundSpeed(way / framesLeft);
    else
        age = target;
}

int32_t RPredelay::GetRun(int32_t count) noexcept {
    if (isBlank) tape.Expect(std::max(heads[0].target, heads[1].target));
    count = std::min({count, RTape::maximalRun, tape.GetRoom()});
    if (count == 0) return 0;
    for (int32_t side = 0; side < 2; ++side) {
        Head& head = heads[side];
        if (head.IsGliding()) {
            count = std::min(count, head.framesLeft);
            continue;
        }
        const RTape::Place place = tape.Find(head.target);
        outputs[side] = place.GetSound(side);
        count = std::min(count, place.length);
    }
    return count;
}

const RPredelay::Outputs& RPredelay::Process(const float* left, const float* right, int32_t run) noexcept {
    isBlank = false;
    std::copy_n(left, run, tape.GetHead(0));
    std::copy_n(right, run, tape.GetHead(1));
    for (int32_t i = 0; i < run && framesToFade > 0; ++i, --framesToFade) {
        const float level = 1 - static_cast<float>(framesToFade) / static_cast<float>(shortestGlide);
        tape.GetHead(0)[i] *= level;
        tape.GetHead(1)[i] *= level;
    }
    tape.Advance(run);
    for (int32_t side = 0; side < 2; ++side)
        if (heads[side].IsGliding()) Glide(side, run);
    tape.Keep(run + 1 + static_cast<int32_t>(std::max(heads[0].age, heads[1].age)));
    return outputs;
}

void RPredelay::Glide(int32_t side, int32_t run) noexcept {
    Head& head = heads[side];
    RTape::Destinations destinations{};
    destinations[side] = glided[side].data();
    tape.Play(head.age + run, 1 - head.step, destinations, run);
    GlideCloseBy(side, run);
    head.framesLeft -= run;
    head.age = head.framesLeft > 0 ? head.age + run * head.step : head.target;
    outputs[side] = glided[side].data();
}

// There, the tape would look ahead for sound that is recorded after the run.
void RPredelay::GlideCloseBy(int32_t side, int32_t run) noexcept {
    constexpr double closest = 3;
    const Head& head = heads[side];
    if (std::min(head.age, head.age + run * head.step) >= closest) return;
    for (int32_t i = 0; i < run; ++i) {
        const double age = head.age + i * head.step;
        if (age >= closest) continue;
        const auto whole = static_cast<int32_t>(age);
        const auto getSample = [&](int32_t frames) { return *tape.Find(run - i + frames).GetSound(side); };
        glided[side][i] = std::lerp(getSample(whole), getSample(whole + 1), static_cast<float>(age - whole));
    }
}
