#include "modulators/RModulation.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "foundation/RException.h"
#include "foundation/RFlagScope.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "streams/RClipboard.h"

namespace {

// Stores records as "LFO0", "LFO1"... Those that are as in a new plug-in aren't saved, and loading resets
// those that are missing.
template <class Records, class HasDefaultSettings, class Store>
void StoreRecords(const RStoreContext& context, const RString& prefix, Records& records,
                  const HasDefaultSettings& hasDefaultSettings, const Store& store) {
    int32_t number = 0;
    for (auto& record : records) {
        const RString name = prefix + RString::FromInteger(number++);
        if (context.saving) {
            context.item->RemoveSubItems(name);
            if (!hasDefaultSettings(record))
                store(record, RStoreContext::Save(*context.item->AppendSubItem(name)));
            continue;
        }
        RXMLItem* const item = context.item->FindSubItem(name);
        try {
            if (item) store(record, RStoreContext::Load(*item));
        } catch (const RException&) {
            record.Reset();
        }
        if (!item) record.Reset();
    }
}

// Ignores the names of the two items.
bool HaveSameContents(const RXMLItem& a, const RXMLItem& b) {
    const auto isSameAttribute = [](const RAttribute& first, const RAttribute& second) {
        return first.name == second.name && first.value == second.value;
    };
    const auto isSameItem = [](const auto& first, const auto& second) {
        return first->GetName() == second->GetName() && HaveSameContents(*first, *second);
    };
    return a.GetText() == b.GetText() &&
           std::ranges::equal(a.GetAttributes(), b.GetAttributes(), isSameAttribute) &&
           std::ranges::equal(a.GetSubItems(), b.GetSubItems(), isSameItem);
}

}  // namespace

RModulation::RModulation(RAudioPlugin& modulatedPlugin, RSynchronizer& pluginEditorLock,
                         RSynchronizer& pluginDataLock)
    : plugin(modulatedPlugin),
      editorLock(pluginEditorLock),
      dataLock(pluginDataLock),
      modulators{RLFO(*this, 1), RLFO(*this, 2), RLFO(*this, 3), RLFO(*this, 4)},
      multiParameters{RMultiParameter(*this, 1), RMultiParameter(*this, 2), RMultiParameter(*this, 3),
                      RMultiParameter(*this, 4)},
      midi(modulatedPlugin) {
    plugin.GetParameterNotifier().changed.Connect(&plugin,
                                                  [this](RAudioPlugin&) { RememberParameterValues(); });
    plugin.ConnectWithinBlock(midi);
    for (RLFO& modulator : modulators)
        plugin.ConnectWithinBlock(modulator.notes);
}

void RModulation::AddParameters() {
    for (RLFO& modulator : modulators)
        modulator.AddParameters();
    for (RMultiParameter& multiParameter : multiParameters)
        multiParameter.AddParameters();
    midi.AddParameters();
}

// --- Sound ------------------------------------------------------------------------------------------------

void RModulation::Prepare(const RChannelLayout& newLayout, double newSampleRate) {
    ReleaseParameters();
    modulationStates.resize(static_cast<size_t>(plugin.GetParameterCount()));
    modulatedParameters.reserve(modulationStates.size());

    layout = newLayout;
    sampleRate = newSampleRate;
    received.frames = 0;
    received.memory.assign(static_cast<size_t>(layout.inputGroups * layout.processedCount * longestStep), 0);
    float* next = received.memory.data();
    ForEachInput([&](size_t index) { received.channels[index] = std::exchange(next, next + longestStep); });
    for (RLFO& modulator : modulators)
        modulator.Prepare(layout.processedCount, sampleRate);
}

template <class Work>
void RModulation::ForEachInput(const Work& work) const {
    for (int32_t group = 0; group < layout.inputGroups; ++group)
        for (int32_t index = 0; index < layout.processedCount; ++index)
            work(RChannelLayout::GetIndex(group, index));
}

void RModulation::Restart() noexcept {
    ReleaseParameters();  // modulators that move each other begin with the user's values again
    received.frames = 0;
    for (RLFO& modulator : modulators)
        modulator.Restart();
    for (RMultiParameter& multiParameter : multiParameters)
        multiParameter.Restart();
    phaseGroups = {};
}

int32_t RModulation::Move(const RHostTime& time, int32_t maximalFrames) {
    isMoving = false;
    for (RLFO& modulator : modulators)
        isMoving |= modulator.Begin();

    const int32_t frames = std::exchange(received.frames, 0);
    const auto getGroup = [&](int32_t group) -> RSoundBlock {
        if (group >= layout.inputGroups) return {{}, frames};
        return {{&received.channels[RChannelLayout::GetIndex(group, 0)],
                 static_cast<size_t>(layout.processedCount)},
                frames};
    };
    const RModulationStep step{time, getGroup(0), getGroup(1)};
    for (RPhaseGroup& group : phaseGroups)
        group.Advance(frames);
    for (RLFO& modulator : modulators)
        if (modulator.IsRunning()) modulator.Process(step, phaseGroups);
    for (RMultiParameter& multiParameter : multiParameters)
        isMoving |= multiParameter.Move(frames, sampleRate);
    ReleaseParameters();
    return isMoving ? std::clamp(maximalFrames, 1, longestStep) : 0;
}

void RModulation::Receive(const float* const* inputs, int32_t frames) noexcept {
    if (!isMoving) return;
    frames = std::min(frames, longestStep - received.frames);
    ForEachInput([&](size_t index) {
        std::copy_n(inputs[index], frames, received.channels[index] + received.frames);
    });
    received.frames += frames;
}

void RModulation::MoveParameter(int32_t parameter, double value, bool isTemporary) noexcept {
    if (!isTemporary) return plugin.MoveParameter(parameter, value);
    const auto index = static_cast<size_t>(parameter);
    if (index >= modulationStates.size()) return;  // the parameter may be gone
    if (std::exchange(modulationStates[index], ModulationState::New) == ModulationState::None)
        modulatedParameters.push_back(parameter);
    else if (isKeepingValues)
        value = plugin.GetCurrent(parameter);
    plugin.ModulateParameter(parameter, value);
}

void RModulation::KeepTargetValues(const RLFO& modulator, bool isTemporary) noexcept {
    const RFlagScope keeping(isKeepingValues);
    for (const RLFOParameter& target : modulator.GetTargets()) {
        const int32_t parameter = target.target.GetIndex();
        const auto index = static_cast<size_t>(parameter);
        if (!target.isEnabled || index >= modulationStates.size() ||
            modulationStates[index] != ModulationState::Old)
            continue;
        if (isTemporary)
            MoveParameter(parameter, plugin.GetCurrent(parameter), true);
        else
            modulationStates[index] = ModulationState::Kept;
    }
}

// Releases the parameters that nothing has moved since the last call.
void RModulation::ReleaseParameters() noexcept {
    std::erase_if(modulatedParameters, [&](int32_t parameter) {
        ModulationState& state = modulationStates[static_cast<size_t>(parameter)];
        if (state == ModulationState::New) {
            state = ModulationState::Old;
            return false;
        }
        if (std::exchange(state, ModulationState::None) == ModulationState::Kept)
            plugin.MoveParameter(parameter, plugin.GetCurrent(parameter));
        plugin.EndModulation(parameter);
        return true;
    });
}

// --- For the user -----------------------------------------------------------------------------------------

void RModulation::Change(const std::function<void()>& change) {
    plugin.GetParameters().GetNames();  // creates the list now, while no sound waits for it
    plugin.ChangeParameters([&] {
        change();
        // What modulators still move stays where it is. Everything else is released now, because hosts may
        // process no sound for a while.
        for (RLFO& modulator : modulators)
            if (areModulatorsEnabled && modulator.settings[RLFOSettings::Enabled].value.IsOn() &&
                !modulator.IsLearning())
                KeepTargetValues(modulator, true);
        ReleaseParameters();
    });
    changed.Post({});
}

// For saving, the editor lock is enough. The sound would wait for the data lock, and documents take time.
void RModulation::Save(RXMLItem& settings, const StorePart& store) {
    const RSynchronizerLock editor(editorLock);
    store(RStoreContext::Save(settings));
}

void RModulation::Load(RXMLItem& settings, const StorePart& store) {
    RXMLItem backup;
    Save(backup, store);
    Change([&] {
        try {
            store(RStoreContext::Load(settings));
        } catch (...) {
            store(RStoreContext::Load(backup));
            throw;
        }
    });
}

template <class Work>
void RModulation::ForEachContainer(const Work& work) {
    for (RLFO& modulator : modulators)
        work(modulator);
    for (RMultiParameter& multiParameter : multiParameters)
        work(multiParameter);
}

void RModulation::MoveMultiParameter(int32_t from, int32_t to) {
    std::vector<RXMLItem> settings(multiParameterCount);
    for (size_t index = 0; index < settings.size(); ++index)
        Save(settings[index], [&](const RStoreContext& context) { multiParameters[index].Store(context); });
    RXMLItem moved = std::move(settings[static_cast<size_t>(from)]);
    settings.erase(settings.begin() + from);
    settings.insert(settings.begin() + to, std::move(moved));
    Change([&] {
        for (size_t index = 0; index < settings.size(); ++index)
            multiParameters[index].Store(RStoreContext::Load(settings[index]));
    });
}

// --- Learning ---------------------------------------------------------------------------------------------

bool RModulation::IsLearning() const noexcept {
    const auto isLearning = [](const RParameterToEditContainer& learner) { return learner.IsLearning(); };
    return std::ranges::any_of(modulators, isLearning) || std::ranges::any_of(multiParameters, isLearning);
}

void RModulation::PrepareToLearn() {
    snapshots.fill(plugin.GetUserValues());
}

void RModulation::RememberParameterValues() {
    if (!IsLearning()) return;
    snapshots[1] = std::move(snapshots[0]);
    snapshots[0] = plugin.GetUserValues();
}

// Changes are reported after they have been made, so the last values seen may include the new one already.
double RModulation::GetValueBefore(int32_t parameter, double value) const {
    for (const std::vector<double>& values : snapshots)
        if (values[static_cast<size_t>(parameter)] != value) return values[static_cast<size_t>(parameter)];
    return value;
}

void RModulation::LearnParameterChange(int32_t parameter, double value) {
    if (!IsLearning() || !plugin.GetParameters().Find(parameter)) return;
    plugin.ChangeParameters([&] {
        ForEachContainer([&](RParameterToEditContainer& container) {
            if (container.IsLearning())
                container.LearnParameterChange(parameter, GetValueBefore(parameter, value), value);
        });
    });
}

void RModulation::DisableModulators() {
    for (RLFO& modulator : modulators)
        modulator.Disable();
}

// --- Clipboard --------------------------------------------------------------------------------------------

template <class Record>
void RModulation::CopyRecord(Record& record, const RString& kind) {
    RXMLItem item(kind);
    Save(item, [&](const RStoreContext& context) { record.Store(context); });
    item.SaveToClipboard(RRegisterClipboardFormat("Talvore" + kind));
}

template <class Record>
void RModulation::PasteRecord(Record& record, const RString& kind) {
    RXMLItem item;
    if (!item.LoadFromClipboard(RRegisterClipboardFormat("Talvore" + kind))) return;
    Load(item, [&](const RStoreContext& context) { record.Store(context); });
}

void RModulation::Copy(RLFO& modulator) {
    CopyRecord(modulator, "Modulator");
}
void RModulation::Copy(RMultiParameter& multiParameter) {
    CopyRecord(multiParameter, "MultiParameter");
}
void RModulation::Paste(RLFO& modulator) {
    PasteRecord(modulator, "Modulator");
}
void RModulation::Paste(RMultiParameter& multiParameter) {
    PasteRecord(multiParameter, "MultiParameter");
}

// --- Settings ---------------------------------------------------------------------------------------------

void RModulation::StoreControllers(const RStoreContext& context) {
    const auto hasDefaultSettings = [](const auto& row) { return row.HasDefaultSettings(); };
    const auto store = [&](auto& row, const RStoreContext& subContext) { row.Store(subContext, plugin); };
    StoreRecords(context.GetSubItem("Controllers"), "Controller", midi.controllers, hasDefaultSettings,
                 store);
    StoreRecords(context.GetSubItem("NoteControllers"), "NoteController", midi.notes, hasDefaultSettings,
                 store);
}

void RModulation::AssignDefaultMultiParameterControllers() {
    constexpr int32_t numberBeforeFirst = 20;
    const auto assign = [&](RMIDIController& row, const RMultiParameter& multiParameter) {
        row.SetTarget(plugin, plugin.GetParameters().Find(multiParameter.value)->GetFirstIndex());
    };
    // The first row keeps its controller, which is the modulation wheel by default.
    if (!midi.controllers[0].isEnabled.IsOn()) assign(midi.controllers[0], multiParameters[0]);
    int32_t number = 0;
    for (const RMultiParameter& multiParameter : multiParameters) {
        if (multiParameter.name.IsEmpty()) continue;
        RMIDIController& row = midi.controllers[static_cast<size_t>(++number)];
        if (row.isEnabled.IsOn()) continue;
        assign(row, multiParameter);
        row.controller = numberBeforeFirst + number;
    }
}

// Records refer to parameters by name. This creates the list of names, which is only made when needed.
void RModulation::PrepareToLoad(const RXMLItem& settings) const {
    for (const RString& list : RStringList{"LFOs", "Controllers", "NoteControllers", "MultiParameters"}) {
        const RXMLItem* const records = settings.FindSubItem(list);
        if (records && !records->GetSubItems().empty()) plugin.GetParameters().GetNames();
    }
}

// Compares what a record stores with what a new one stores, so new settings are included automatically.
template <class Record>
bool RModulation::HasDefaultSettings(Record& record) {
    static const RXMLItem defaultSettings = [this] {
        RXMLItem settings;
        std::make_unique<Record>(*this, 1)->Store(RStoreContext::Save(settings));
        return settings;
    }();
    RXMLItem settings;
    record.Store(RStoreContext::Save(settings));
    return HaveSameContents(settings, defaultSettings);
}

void RModulation::Store(const RStoreContext& context) {
    const auto hasDefaultSettings = [this](auto& record) {
        const bool isUsed = record.HasTargets() && !record.IsLearning();
        return !isUsed && HasDefaultSettings(record);
    };
    const auto store = [](auto& record, const RStoreContext& subContext) { record.Store(subContext); };

    const RStoreContext lfos = context.GetSubItem("LFOs");
    lfos.Store("Enabled", areModulatorsEnabled, true);
    StoreRecords(lfos, "LFO", modulators, hasDefaultSettings, store);
    StoreControllers(context);
    StoreRecords(context.GetSubItem("MultiParameters"), "MultiParameter", multiParameters, hasDefaultSettings,
                 store);
    if (context.saving) return;
    for (const RLFO& modulator : modulators)
        for (const RLFOParameter& target : modulator.GetTargets())
            if (areModulatorsEnabled && target.loadedValue >= 0)
                plugin.SetParameterIfChanged(target.target.GetIndex(), target.loadedValue);
    changed.Post({});
}
