#include "dsp/generators/RSignalGenerator.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "dsp/RStoreLimited.h"
#include "dsp/envelopes/REnvelopeComputer.h"
#include "dsp/spectrum/RGaussianSmoother.h"
#include "foundation/RThrow.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "vector/core/RSimd.h"
#include "vector/core/Vectors.h"

namespace {

constexpr int32_t length = RSignalGenerator::tableLength;
constexpr double widestSmoothing = 256;  // in points

// Turns NaN into the lowest value. std::clamp would return NaN, and an index would be computed from it.
double Limit(double value, double lowest, double highest) {
    return std::min(std::max(lowest, value), highest);
}

bool IsHeard(double depth) {
    return depth >= 0.00001;
}
bool CoversAll(double depth) {
    return depth >= 0.99999;
}

void Cover(std::vector<float>& cycle, const std::vector<float>& layer, double depth) {
    RSimdWeightedSum(cycle.data(), cycle.data(), static_cast<float>(1 - depth), layer.data(),
                     static_cast<float>(depth), length);
}

void MorphShapes(std::vector<float>& cycle, double position) {
    const auto& shapes = RSignalGeneratorShapes::Get().shapes;
    const size_t shape = std::min(static_cast<size_t>(position), shapes.size() - 2);
    const auto fraction = static_cast<float>(position - static_cast<double>(shape));
    RSimdWeightedSum(cycle.data(), shapes[shape].data(), 1 - fraction, shapes[shape + 1].data(), fraction,
                     length);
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
    if (!context.saving) mode = RSignalGeneratorMode::Normal;
    context.Store("Mode", mode);
    if (mode == RSignalGeneratorMode::Harmonics) {
        harmonics.Store(context.GetSubItem("Harmonics"));
        if (!context.saving && !context.item->FindAttribute("value"))
            return;  // old versions left out the rest
    }

    RStoreLimited(context, "value", shapePosition, 0, RLastSignalGeneratorShape);
    RStoreLimited(context, "Smoothness", smoothness, 0, 1);
    if (!context.saving) RWriteField(envelopeDepth, 0);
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

// The working memory for computing tables, shared by all generators. Forty plug-ins have 160 generators, and
// each needs this memory only for a moment.
struct RSignalGenerator::ScratchBuffers {
    static ScratchBuffers& Get() {
        static ScratchBuffers buffers;
        return buffers;
    }
    ScratchBuffers() { smoother.Prepare(widestSmoothing, length); }

    void RenderEnvelope(const REnvelope& envelope, Cycle& cycle) {
        computer.BuildFromPoints(envelope);
        computer.RenderFloatBlock(cycle.data(), 0, 1.0 / length, length);
    }

    RLock lock;
    RSignalGeneratorShaping heard;  // the settings, including modulation
    Cycle work = Cycle(length);
    Cycle scratchA = Cycle(length);
    Cycle scratchB = Cycle(length);
    REnvelopeComputer computer;  // shared by all curves, because the audio thread must not allocate one
    RGaussianSmoother smoother;
};

RSignalGenerator::RSignalGenerator() {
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
    updatePending = other.updatePending.load();
    harmonicsPending = other.harmonicsPending.load();
}

void RSignalGenerator::ResetSettings() {
    const RSynchronizerLock guard(lock);
    mode = RSignalGeneratorMode::Normal;
    for (double* const setting : {&envelopeDepth, &stepDepth, &customSampleDepth, &smoothness})
        RWriteField(*setting, 0);
    customSample.clear();
    steps.baseLowest = true;
    operations.ResetSettings();
    harmonics.ResetSettings();
    ComputeTable();
}

void RSignalGenerator::ComputeTable() {
    const RSynchronizerLock guard(lock);
    ScratchBuffers& buffers = ScratchBuffers::Get();
    const RSynchronizerLock buffersGuard(buffers.lock);
    // Reserve memory for disabled curves, too, because a host may enable them while audio is running.
    for (const REnvelope* const curve : {&envelope, &operations.transform, &operations.amplitudeTransform})
        buffers.computer.Reserve(curve->points.size());
    const double position = Limit(shapePosition, 0, RLastSignalGeneratorShape);
    // Write only if the value changes, because hosts may be reading it.
    if (position != shapePosition) RWriteField(shapePosition, position);
    moved.ApplyTo(buffers.heard = *this);
    const RSignalGeneratorShaping& heard = buffers.heard;
    Cycle& work = buffers.work;
    if (mode == RSignalGeneratorMode::Harmonics) {
        harmonics.Synthesize(work.data());
    } else {
        MixLayers(buffers);
        heard.operations.ApplyOperations(work.data(), buffers.scratchA.data(), buffers.scratchB.data(),
                                         buffers.computer);
        if (heard.smoothness > 0) {
            buffers.smoother.SetWidth(heard.smoothness * widestSmoothing);
            buffers.smoother.Apply(work);
        }
        const float peak = std::max(RSimdMaxMagnitude(work.data(), length), 0.1f);
        RVecMulConstInPlaceFloat(1 / peak, work.data(), length);
        heard.operations.ApplyValueCurve(work.data(), buffers.computer);
    }
    std::copy(work.begin(), work.end(), table.begin());
    table.back() = table.front();
}

// Layers that are completely covered by others aren't computed. If there are only steps above the envelope,
// they are added to what their depth leaves of it, because they are already scaled by their depth.
void RSignalGenerator::MixLayers(ScratchBuffers& buffers) {
    const RSignalGeneratorShaping& heard = buffers.heard;
    Cycle& work = buffers.work;
    Cycle& scratch = buffers.scratchA;
    if (customSample.empty()) customSampleDepth = 0;
    if (CoversAll(customSampleDepth)) {
        work = customSample;
        return;
    }
    if (!IsHeard(customSampleDepth)) {
        if (CoversAll(heard.stepDepth)) return heard.steps.RenderSteps(work.data(), heard.stepDepth);
        if (CoversAll(heard.envelopeDepth)) {
            buffers.RenderEnvelope(envelope, work);
            if (!IsHeard(heard.stepDepth)) return;
            heard.steps.RenderSteps(scratch.data(), heard.stepDepth);
            RSimdMulAdd(scratch.data(), work.data(), length, static_cast<float>(1 - heard.stepDepth));
            return work.swap(scratch);
        }
    }
    MorphShapes(work, heard.shapePosition);
    if (IsHeard(heard.envelopeDepth) && !CoversAll(heard.stepDepth)) {
        buffers.RenderEnvelope(envelope, scratch);
        Cover(work, scratch, heard.envelopeDepth);
    }
    if (IsHeard(heard.stepDepth)) {
        heard.steps.RenderSteps(scratch.data(), heard.stepDepth);
        Cover(work, scratch, heard.stepDepth);
    }
    if (IsHeard(customSampleDepth)) Cover(work, customSample, customSampleDepth);
}

void RSignalGenerator::RequestUpdate(bool harmonicsChanged) noexcept {
    if (harmonicsChanged) harmonicsPending = true;
    updatePending = true;
}

bool RSignalGenerator::UpdateIfPending() {
    if (!updatePending) return false;
    const auto held = RSynchronizerLock::Try(lock);
    const auto heldBuffers = RSynchronizerLock::Try(ScratchBuffers::Get().lock);
    if (!held || !heldBuffers) return false;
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
    currentPreset.Store(context);
}

void RSignalGenerator::Load(RXMLItem& item) {
    const RSynchronizerLock guard(lock);
    const RStoreContext context = RStoreContext::Load(item);
    Store(context);
    currentPreset.Store(context);
    ComputeTable();
}
