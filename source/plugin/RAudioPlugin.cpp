#include "plugin/RAudioPlugin.h"

#include <algorithm>
#include <cmath>

#include "foundation/RException.h"
#include "foundation/RFlagScope.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "platform/RClock.h"
#include "platform/RFloatingPointScope.h"

namespace {

// Calls a getter of the adapter behind a host parameter. Returns `fallback` if there is no such parameter.
template <class Result>
Result CallGetter(const RHostParameters& parameters, int32_t index,
                  Result (RAutomationAdapter::*getter)(int32_t) const, Result fallback = {}) {
    const RHostParameters::Entry* const found = parameters.Find(index);
    return found ? (found->adapter->*getter)(found->index) : fallback;
}

}  // namespace

void RAudioPlugin::SetChannelNames(int32_t inputGroups, bool isSurround) {
    defaultGroupChannels = isSurround ? groupStride : 2;
    inputChannelNames.clear();
    outputChannelNames.clear();
    for (int32_t group = 0; group < std::max(1, inputGroups); ++group) {
        const RString number = RString::FromInteger(group);
        for (int32_t channel = 0; channel < defaultGroupChannels; ++channel) {
            const RString side = channel == 0 ? RString("L") : RString("R");
            const RString name = isSurround ? RString::FromInteger(channel) : side;
            if (group == 0) {
                inputChannelNames.Append("In " + name);
                outputChannelNames.Append("Out " + name);
            } else if (inputGroups == 2) {
                inputChannelNames.Append("Sidechain " + name);
            } else {
                inputChannelNames.Append("Sidechain " +
                                         (isSurround ? number + " " + name : name + " " + number));
            }
        }
    }
}

void RAudioPlugin::LimitChannelNames(int32_t inputs, int32_t outputs, int32_t groupChannels) {
    inputChannelNames.resize(std::min(inputChannelNames.size(), static_cast<size_t>(std::max(0, inputs))));
    outputChannelNames.resize(std::min(outputChannelNames.size(), static_cast<size_t>(std::max(0, outputs))));
    defaultGroupChannels = std::clamp(groupChannels, 1, groupStride);
}

void RAudioPlugin::SetHostAdapter(RAudioPluginAdapter* adapter, const RString& formatName) {
    hostAdapter = adapter;
    hostFormatName = formatName;
}

void RAudioPlugin::GenerateMIDIEvent(int32_t frame, const std::array<uint8_t, 4>& message) {
    if (hostAdapter) hostAdapter->GenerateMIDIEvent(frame, message);
}

bool RAudioPlugin::ChangeEditorSize(int32_t width, int32_t height) {
    return hostAdapter && hostAdapter->ChangeEditorSize(width, height);
}

void RAudioPlugin::BeginEdit() {
    if (hostAdapter) hostAdapter->BeginEdit();
}

void RAudioPlugin::EndEdit() {
    if (hostAdapter) hostAdapter->EndEdit();
}

void RAudioPlugin::MarkEdited() noexcept {
    editedMilliseconds = RClock::GetMilliseconds();
}

void RAudioPlugin::ReportEdit(int32_t restMilliseconds) {
    int64_t edited = editedMilliseconds;
    if (edited == notEdited || RClock::GetMilliseconds() - edited < restMilliseconds) return;
    if (editedMilliseconds.compare_exchange_strong(edited, notEdited) && hostAdapter)
        hostAdapter->ReportEdit();
}

void RAudioPlugin::ChangeBypass(bool isOn) {
    SetBypass(isOn);
    if (hostAdapter) hostAdapter->SendBypassAutomation(isOn);
}

// --- Parameters -----------------------------------------------------------------------------------------

void RAudioPlugin::SetParameter(int32_t index, double value) noexcept {
    const RHostParameters::Entry* const found = parameters.Find(index);
    if (!found || !std::isfinite(value)) return;
    RGuard("RAudioPlugin::SetParameter",
           [&] { found->adapter->SetParameter(found->index, std::clamp(value, 0.0, 1.0)); });
    changedParameters.Add(index);
    notifier.MarkChanged();
}

bool RAudioPlugin::IsNewValue(int32_t index, double value) const noexcept {
    constexpr double smallestChange = 1e-7;  // ignores rounding of values that hosts store as floats
    return std::abs(GetParameter(index) - value) > smallestChange;
}

void RAudioPlugin::SetParameterIfChanged(int32_t index, double value) noexcept {
    if (IsNewValue(index, value)) SetParameter(index, value);
}

void RAudioPlugin::PlayPartUntilNow(int32_t part) {
    if (part >= 0 && isInBlock) PlayUntilNow(part);
}

template <class Change>
void RAudioPlugin::ChangeNow(int32_t index, const Change& change) noexcept {
    const RHostParameters::Entry* const found = parameters.Find(index);
    if (!found) return;
    RGuard("RAudioPlugin::ChangeNow", [&] {
        PlayPartUntilNow(found->adapter->soundPart);
        change(*found->adapter, found->index);
    });
}

void RAudioPlugin::MoveParameter(int32_t index, double value) noexcept {
    if (!isInBlock) return SetParameter(index, value);
    if (!std::isfinite(value)) return;
    ChangeNow(index, [&, value = std::clamp(value, 0.0, 1.0)](RAutomationAdapter& adapter, int32_t number) {
        adapter.SetParameter(number, value);
        glides.Jump(index, value);
    });
    notifier.MarkChanged();
}

bool RAudioPlugin::MoveTowards(int32_t index, double value, double fraction) noexcept {
    if (!IsNewValue(index, value)) return false;
    const double before = GetParameter(index);
    MoveParameter(index, std::lerp(before, value, fraction));
    return GetParameter(index) != before;  // a choice can be the same for many values
}

void RAudioPlugin::ModulateParameter(int32_t index, double value) noexcept {
    if (!std::isfinite(value)) return;
    ChangeNow(index, [&, value = std::clamp(value, 0.0, 1.0)](RAutomationAdapter& adapter, int32_t number) {
        glides.Jump(index, value);
        adapter.SetCurrent(number, value);
    });
    notifier.MarkModulated();
}

void RAudioPlugin::EndModulation(int32_t index) noexcept {
    ChangeNow(index, [&](RAutomationAdapter& adapter, int32_t number) {
        adapter.ResetCurrent(number);
        isInBlock ? glides.Jump(index, adapter.GetParameter(number)) : changedParameters.Add(index);
    });
    notifier.MarkChanged();
}

double RAudioPlugin::GetParameter(int32_t index) const noexcept {
    return CallGetter(parameters, index, &RAutomationAdapter::GetParameter);
}

double RAudioPlugin::GetCurrent(int32_t index) const noexcept {
    return CallGetter(parameters, index, &RAutomationAdapter::GetCurrent);
}

RString RAudioPlugin::GetParameterName(int32_t index) const {
    return CallGetter(parameters, index, &RAutomationAdapter::GetParameterName);
}

RString RAudioPlugin::GetParameterID(int32_t index) const {
    return CallGetter(parameters, index, &RAutomationAdapter::GetParameterID);
}

RString RAudioPlugin::GetParameterValueName(int32_t index) const {
    return CallGetter(parameters, index, &RAutomationAdapter::GetParameterValueName);
}

RString RAudioPlugin::GetParameterValueNameFrom01(int32_t index, double value) const {
    const RHostParameters::Entry* const found = parameters.Find(index);
    if (!found || !std::isfinite(value)) return {};
    return found->adapter->GetParameterValueNameFrom01(found->index, std::clamp(value, 0.0, 1.0));
}

bool RAudioPlugin::ReadValueText(int32_t index, const RString& text, double& value) const {
    const RHostParameters::Entry* const found = parameters.Find(index);
    return found && found->adapter->ReadValueText(found->index, text, value);
}

double RAudioPlugin::ParseParameterValueName(int32_t index, const RString& text) const {
    const RHostParameters::Entry* const found = parameters.Find(index);
    const double value = found ? found->adapter->ParseParameterValueName(found->index, text) : 0;
    return value >= 0 ? std::min(value, 1.0) : 0;
}

RString RAudioPlugin::GetParameterUnitsName(int32_t index) const {
    return CallGetter(parameters, index, &RAutomationAdapter::GetParameterUnitsName);
}

RParameterType RAudioPlugin::GetParameterType(int32_t index) const noexcept {
    return CallGetter(parameters, index, &RAutomationAdapter::GetParameterType, RParameterType::Float);
}

double RAudioPlugin::GetParameterDefaultValue(int32_t index) const noexcept {
    return CallGetter(parameters, index, &RAutomationAdapter::GetParameterDefaultValue);
}

std::vector<double> RAudioPlugin::GetUserValues() const {
    std::vector<double> values;
    values.reserve(static_cast<size_t>(GetParameterCount()));
    for (int32_t index = 0; index < GetParameterCount(); ++index)
        values.push_back(GetParameter(index));
    return values;
}

void RAudioPlugin::ChangeParameters(const std::function<void()>& change) {
    std::vector<double> before, after;
    {
        const RSynchronizerLock editor(editorLock);
        const RSynchronizerLock data(dataLock);
        before = GetUserValues();
        change();
        after = GetUserValues();
        for (int32_t index = 0; index < GetParameterCount(); ++index) {
            const auto valueIndex = static_cast<size_t>(index);
            if (after[valueIndex] == before[valueIndex]) continue;
            glides.Jump(index, after[valueIndex]);
        }
    }
    notifier.MarkChanged();
    // The host is notified of changed values below. MarkEdited as well would give it two changes to undo.
    if (after == before) return MarkEdited();
    // Calls the base class, because overrides treat this as a change by hand, which others learn or copy.
    for (size_t index = 0; index < after.size(); ++index)
        if (after[index] != before[index])
            RAudioPlugin::SendAutomation(static_cast<int32_t>(index), after[index]);
}

void RAudioPlugin::SendAutomation(int32_t index, double value) {
    ForgetEdit();  // the host knows now that there is something to save
    WriteAutomation(index, value);
}

void RAudioPlugin::WriteAutomation(int32_t index, double value) {
    if (parameters.Find(index)) changedParameters.Add(index);
    notifier.MarkChanged();
    if (hostAdapter) hostAdapter->SendAutomation(index, value);
}

// --- Preparation ----------------------------------------------------------------------------------------

void RAudioPlugin::SetSampleRate(double rate) noexcept {
    if (rate >= 100 && std::isfinite(rate)) hostSampleRate = rate;
}

void RAudioPlugin::SetChannelCounts(int32_t inputs, int32_t outputs) {
    const int32_t before = CountHostChannels();
    if (inputs >= 0) hostInputChannels = inputs;
    if (outputs >= 0) hostOutputChannels = outputs;
    if (CountHostChannels() != before) InitProcessing();
}

int32_t RAudioPlugin::CountHostChannels() const noexcept {
    const int32_t reportedCount = std::max(hostInputChannels, hostOutputChannels);
    return reportedCount > 0 ? std::min(reportedCount, defaultGroupChannels) : defaultGroupChannels;
}

// Takes the editor lock, because editors ask often and must not wait for a block. Writers hold it, too.
RProcessingChoices RAudioPlugin::GetProcessingChoices() const {
    const RSynchronizerLock guard(editorLock);
    return choices;
}

void RAudioPlugin::SetProcessingChoices(const RProcessingChoices& newChoices) {
    const bool isEdit = newChoices != GetProcessingChoices();
    const Swap swap = MakeReady(MakeSetup(newChoices));
    ChangeSettings([&] {
        choices = newChoices;
        swap();
    });
    if (isEdit) MarkEdited();
}

void RAudioPlugin::MeasureAutoGain(bool isOn) {
    ChangeSettings([&] { isMeasuringAutoGain = isOn; });
}

RAudioPlugin::Swap RAudioPlugin::MakeReady(const RProcessingSetup& next) {
    return [this, oversampling = RProcessingEntry::MakeOversampling(next)]() mutable {
        entry.Exchange(oversampling);
    };
}

void RAudioPlugin::InitProcessing() {
    ChangeSettings([] {});
}

void RAudioPlugin::Panic() {
    reportedLatency = -1;
    InitProcessing();
}

void RAudioPlugin::ChangeSettings(const std::function<void()>& change) {
    {
        const std::shared_ptr<void> postponed = postponeHostChanges();
        const RSynchronizerLock gate(processingGate);
        const RSynchronizerLock editor(editorLock);
        const RSynchronizerLock data(dataLock);
        if (isChangingSettings) return change();
        const RFlagScope changing(isChangingSettings);
        change();
        PrepareProcessing();
    }
    notifier.MarkChanged();
    settingsChanged.Post({this});
    ReportLatency();
}

RProcessingSetup RAudioPlugin::MakeSetup(const RProcessingChoices& newChoices) const {
    RProcessingSetup setup{newChoices, {}, hostSampleRate};
    setup.choices.oversamplingFactor = std::clamp(newChoices.oversamplingFactor, 1, 16);

    RChannelLayout& layout = setup.layout;
    const auto countGroups = [&](const RStringList& names) {
        return std::min(names.Count() / defaultGroupChannels, maximalGroupCount);
    };
    layout.inputGroups = countGroups(inputChannelNames);
    layout.outputGroups = countGroups(outputChannelNames);
    layout.Choose(newChoices.channelMode, newChoices.surroundChannels, CountHostChannels());
    return setup;
}

void RAudioPlugin::PrepareProcessing() {
    isPrepared = false;
    RProcessingSetup setup = MakeSetup(choices);
    choices = setup.choices;
    setup.choices.isAutoGainOn |= isMeasuringAutoGain;
    entry.Prepare(setup);
    PrepareEffectProcessing();
    entry.SetLatency(GetLatency());
    glides.Prepare(parameters);
    isPrepared = true;
}

double RAudioPlugin::GetProcessingRate() const noexcept {
    return entry.GetSetup().GetProcessingRate();
}

void RAudioPlugin::UpdateLatency() {
    {
        const RSynchronizerLock gate(processingGate);
        const RSynchronizerLock data(dataLock);
        entry.SetLatency(GetLatency());
    }
    ReportLatency();
}

// Repeats until the reported value is still true, because another thread may change the latency meanwhile.
void RAudioPlugin::ReportLatency() {
    for (;;) {
        const int32_t latency = GetHostLatency();
        if (reportedLatency.exchange(latency) == latency) return;
        if (hostAdapter) hostAdapter->ReportLatency();
    }
}

int32_t RAudioPlugin::GetHostTailSize() const {
    constexpr int32_t filterFrames = 16'384;
    const int32_t tail = GetTailSize();
    const RSynchronizerLock guard(dataLock);
    const int32_t factor = choices.oversamplingFactor;
    return tail < 0 || factor <= 1 ? tail : tail / factor + filterFrames;
}

// --- Sound ----------------------------------------------------------------------------------------------

void RAudioPlugin::ProcessHostBuffers(const float* const* inputs, float* const* outputs, int32_t frames,
                                      bool replacing) noexcept {
    if (frames <= 0) return;
    const RFloatingPointScope ownSettings;
    const RHostBlock block{inputs, outputs, frames, replacing, isRendering};
    bool isDone = false;
    RGuard("RAudioPlugin::ProcessHostBuffers", [&] {
        PerformPending();
        const auto gate =
            isRendering ? RSynchronizerLock(processingGate) : RSynchronizerLock::Try(processingGate);
        if (!gate || !isPrepared || !outputs[0] || GetChannelLayout().outputGroups == 0) return;
        const RSynchronizerLock data(dataLock);
        const RFlagScope inBlock(isInBlock);
        entry.Process(block);
        isDone = true;
    });
    if (isDone) return;
    timeline.ApplyPoints();
    entry.ProcessSilence(block);
}
