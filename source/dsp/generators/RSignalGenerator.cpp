#include "dsp/generators/RSignalGenerator.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>

#include "dsp/RStoreLimited.h"
#include "foundation/RThrow.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "vector/core/RSimd.h"
#include "vector/core/Vectors.h"

namespace {

constexpr int32_t length = RSignalGenerator::tableLength;
constexpr double maximalSmoothing = 256;  // in points

// Turns NaN into the lowest value. std::clamp would return NaN, and an index would be computed from it.
double Limit(double value, double lowest, double highest) {
    return std::min(std::max(lowest, value), highest);
}

bool IsAudible(double depth) {
    return depth >= 0.00001;
}
bool CoversAll(double depth) {
    return depth >= 0.99999;
}

void Cover(float* cycle, const float* layer, double depth) {
    RSimdWeightedSum(cycle, cycle, static_cast<float>(1 - depth), layer, static_cast<float>(depth), length);
}

void MorphShapes(float* cycle, double position) {
    const auto& shapes = RSignalGeneratorShapes::Get().shapes;
    const size_t shape = std::min(static_cast<size_t>(position), shapes.size() - 2);
    const auto fraction = static_cast<float>(position - static_cast<double>(shape));
    RSimdWeightedSum(cycle, shapes[shape].data(), 1 - fraction, shapes[shape + 1].data(), fraction, length);
}

}  // namespace

REnvelope RSignalGeneratorSettings::MakeEnvelope() {
    REnvelope envelope;
    envelope.minY = -1;
    envelope.AppendEndPoints(0, 0);
    for (REnvelopePoint& end : envelope.points)
        end.flags |= REnvelopePoint::FixedValue;
    envelope.points.insert(envelope.points.begin() + 1, {{.x = 0.25, .y = 1}, {.x = 0.75, .y = -1}});
    return envelope;
}

void RSignalGeneratorSettings::Store(const RStoreContext& context) {
    context.StoreAlways("Mode", mode, RSignalGeneratorMode::Normal);
    const bool usesHarmonics = mode == RSignalGeneratorMode::Harmonics;
    const RSignalGeneratorHarmonicsSettings newHarmonics{.seed = harmonics.seed};  // a new seed is random
    const bool hasHarmonics =
        context.saving ? harmonics != newHarmonics : context.item->FindSubItem("Harmonics") != nullptr;
    if (usesHarmonics || hasHarmonics) harmonics.Store(context.GetSubItem("Harmonics"));
    if (usesHarmonics && !context.saving && !context.item->FindAttribute("value"))
        return;  // old versions left out the rest

    RStoreLimited(context, "value", shapePosition, 0, RLastSignalGeneratorShape);
    RStoreLimited(context, "Smoothness", smoothness, 0, 1);
    if (!context.saving) envelopeDepth = 0;
    RStoreLimited(context, "EnvelopeDepth", envelopeDepth, 0, 1);
    if (context.saving || context.item->FindSubItem("Envelope"))
        envelope.Store(context.GetSubItem("Envelope"));
    if (context.saving || context.item->FindSubItem("Step")) {
        const RStoreContext step = context.GetSubItem("Step");
        if (context.saving) step.item->DeleteSubItems();
        RStoreLimited(step, "StepDepth", stepDepth, 0, 1);
        steps.Store(step);
    }
    StoreCustomSample(context);
    operations.Store(context.GetSubItem("Operations"));
}

void RSignalGeneratorSettings::StoreCustomSample(const RStoreContext& context) {
    if (context.saving ? customSample.empty() : !context.item->FindSubItem("CustomSample")) {
        context.item->RemoveSubItems("CustomSample");  // from an earlier save
        customSample.clear();
        customSampleDepth = 0;
        return;
    }
    const RStoreContext sample = context.GetSubItem("CustomSample");
    RStoreLimited(sample, "Depth", customSampleDepth, 0, 1);
    constexpr int32_t bytes = length * sizeof(float);
    if (context.saving) {
        sample.item->SetBinaryValue(customSample.data(), bytes, true);
        return;
    }
    Cycle loaded(length);
    sample.item->GetBinaryValue(loaded.data(), bytes, true);
    for (float& point : loaded)
        point = std::isfinite(point) ? std::clamp(point, -1.0f, 1.0f) : 0;
    customSample = std::move(loaded);
}

RSignalGenerator::RSignalGenerator() {
    smoother.Prepare(maximalSmoothing, length);
    ComputeTable();
}

void RSignalGenerator::Assign(const RSignalGenerator& other) {
    if (this == &other) return;
    // Always lock in the same order. Otherwise two generators that copy from each other could deadlock.
    const bool isFirst = std::less()(this, &other);
    const RSynchronizerLock first(isFirst ? lock : other.lock);
    const RSynchronizerLock second(isFirst ? other.lock : lock);
    static_cast<RSignalGeneratorSettings&>(*this) = other;
    table = other.table;
    CopyShaping();
    updatePending = other.updatePending.load();
    harmonicsPending = other.harmonicsPending.load();
}

void RSignalGenerator::ResetSettings() {
    const RSynchronizerLock guard(lock);
    mode = RSignalGeneratorMode::Normal;
    envelopeDepth = stepDepth = smoothness = customSampleDepth = 0;
    customSample.clear();
    steps.baseLowest = true;
    operations.ResetSettings();
    harmonics.ResetSettings();
    ComputeTable();
}

void RSignalGenerator::ComputeTable() {
    const RSynchronizerLock guard(lock);
    const double position = Limit(shapePosition, 0, RLastSignalGeneratorShape);
    // Write only if the value changes, because a host may be setting it.
    if (position != shapePosition) shapePosition = position;
    CopyShaping();
    modulation.ApplyTo(modulated);

    // On the stack, because a generator needs these 64 KB only for a moment, and sixty plug-ins have 240
    // generators. Memory that they share would need a lock, and the audio thread can't wait for one.
    alignas(32) std::array<float, length> cycle;  // this makes the Fourier transform faster
    alignas(32) std::array<float, length> scratch;
    if (mode == RSignalGeneratorMode::Harmonics) {
        harmonics.Synthesize(cycle.data());
    } else {
        MixLayers(cycle.data(), scratch.data());
        modulated.operations.ApplyOperations(cycle.data(), scratch.data(), computer);
        if (modulated.smoothness > 0) {
            smoother.SetWidth(modulated.smoothness * maximalSmoothing);
            smoother.Apply(cycle);
        }
        const float peak = std::max(RSimdMaxMagnitude(cycle.data(), length), 0.1f);
        RVecMulConstInPlaceFloat(1 / peak, cycle.data(), length);
        modulated.operations.ApplyValueCurve(cycle.data(), computer);
    }
    std::copy(cycle.begin(), cycle.end(), table.begin());
    table.back() = table.front();
}

// Reserves memory for disabled curves, too, because a host may enable them while audio is running.
void RSignalGenerator::CopyShaping() {
    modulated = *this;
    for (const REnvelope* const curve : {&envelope, &operations.transform, &operations.amplitudeTransform})
        computer.Reserve(curve->points.size());
}

void RSignalGenerator::RenderEnvelope(float* cycle) {
    computer.BuildFromPoints(envelope);
    computer.RenderFloatBlock(cycle, 0, 1.0 / length, length);
}

// Layers that are completely covered by others aren't computed. If there are only steps above the envelope,
// they are added to what their depth leaves of it, because they are already scaled by their depth.
void RSignalGenerator::MixLayers(float* cycle, float* scratch) {
    const double sampleDepth = customSample.empty() ? 0 : customSampleDepth.Get();
    if (CoversAll(sampleDepth)) {
        std::copy(customSample.begin(), customSample.end(), cycle);
        return;
    }
    if (!IsAudible(sampleDepth)) {
        if (CoversAll(modulated.stepDepth)) return modulated.steps.RenderSteps(cycle, modulated.stepDepth);
        if (CoversAll(modulated.envelopeDepth)) {
            if (!IsAudible(modulated.stepDepth)) return RenderEnvelope(cycle);
            RenderEnvelope(scratch);
            modulated.steps.RenderSteps(cycle, modulated.stepDepth);
            RSimdMulAdd(cycle, scratch, length, static_cast<float>(1 - modulated.stepDepth));
            return;
        }
    }
    MorphShapes(cycle, modulated.shapePosition);
    if (IsAudible(modulated.envelopeDepth) && !CoversAll(modulated.stepDepth)) {
        RenderEnvelope(scratch);
        Cover(cycle, scratch, modulated.envelopeDepth);
    }
    if (IsAudible(modulated.stepDepth)) {
        modulated.steps.RenderSteps(scratch, modulated.stepDepth);
        Cover(cycle, scratch, modulated.stepDepth);
    }
    if (IsAudible(sampleDepth)) Cover(cycle, customSample.data(), sampleDepth);
}

void RSignalGenerator::RequestUpdate(bool harmonicsChanged) noexcept {
    if (harmonicsChanged) harmonicsPending = true;
    updatePending = true;
}

bool RSignalGenerator::UpdateIfPending() {
    if (!updatePending) return false;
    const auto held = RSynchronizerLock::Try(lock);
    if (!held) return false;
    updatePending = false;
    if (harmonicsPending.exchange(false)) AnalyzeSamplePitch();
    ComputeTable();
    return true;
}

float RSignalGenerator::GetValue(double phase) const noexcept {
    const double position = Limit(phase, 0, 1) * length;
    const auto point = std::min(static_cast<int32_t>(position), length - 1);
    const auto fraction = static_cast<float>(position - point);
    return table[point] + fraction * (table[point + 1] - table[point]);
}

void RSignalGenerator::SetCustomSample(const RAudioSample& sample) {
    if (sample.IsEmpty()) RThrow("Specified sample is empty");
    const float* const sound = sample.GetChannel(0);
    Cycle cycle(length);
    for (int64_t i = 0; i < length; ++i) {
        const float value = sound[i * sample.GetLength() / length];
        cycle[i] = std::isfinite(value) ? value : 0;
    }
    const float peak = RSimdMaxMagnitude(cycle.data(), length);
    if (peak > 1e-8f) RVecMulConstInPlaceFloat(1 / peak, cycle.data(), length);
    const RSynchronizerLock guard(lock);
    customSample = std::move(cycle);
}

void RSignalGenerator::AnalyzePeriod(const float* period) {
    const RSynchronizerLock guard(lock);
    harmonics.Analyze(period);
    mode = RSignalGeneratorMode::Harmonics;
    ComputeTable();
}

void RSignalGenerator::AnalyzeSamplePitch() {
    const RSynchronizerLock guard(lock);
    if (harmonics.Generate()) mode = RSignalGeneratorMode::Harmonics;
}

void RSignalGenerator::Save(RXMLItem& item) {
    const RSynchronizerLock guard(lock);
    const RStoreContext context = RStoreContext::Save(item);
    Store(context);
    context.Store("CurrentPresetIndex", currentPresetIndex);
}

void RSignalGenerator::Load(RXMLItem& item) {
    const RSynchronizerLock guard(lock);
    const RStoreContext context = RStoreContext::Load(item);
    Store(context);
    context.Store("CurrentPresetIndex", currentPresetIndex);
    ComputeTable();
}
