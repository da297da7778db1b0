#include "modulators/RParameterToEditContainer.h"

#include <algorithm>
#include <memory>

#include "modulators/RModulation.h"
#include "plugin/parameters/RDescribedParameter.h"

namespace {

const RString targetName = "Parameter";

// One end of a range. Its texts are those of the target.
class RangeEnd final : public RDescribedParameter {
public:
    RangeEnd(RPluginParameter& parameterDescriptor, const RString& idPrefix, const RAudioPlugin& ownPlugin,
             const RParameterReference& rangeTarget)
        : RDescribedParameter(parameterDescriptor, idPrefix), plugin(ownPlugin), target(rangeTarget) {}

    RString GetParameterValueName(int32_t index) const override {
        return target.GetText(plugin, GetParameter(index));
    }
    RString GetParameterValueNameFrom01(int32_t, double value) const override {
        return target.GetText(plugin, value);
    }
    bool ReadValueText(int32_t, const RString& text, double& read) const override {
        return target.ReadText(plugin, text, read);
    }

private:
    const RAudioPlugin& plugin;
    const RParameterReference& target;
};

}  // namespace

RParameterToEditContainer::RParameterToEditContainer(RModulation& modulation)
    : owner(modulation), targets(automatableCount) {
    targets[0].isEnabled = false;
    for (size_t place = 1; place < automatableCount; ++place) {
        const RString prefix = "Parameter " + RString::FromInteger(static_cast<int64_t>(place) + 1) + " ";
        for (RPluginParameter* const setting :
             {&targets[place].value, &targets[place].maxValue, &targets[place].range})
            setting->name = prefix + setting->name;
    }
}

void RParameterToEditContainer::AddRangeParameters(int32_t place, const RString& prefix,
                                                   const std::array<int32_t, 3>& orders) {
    RHostParameters& parameters = owner.plugin.GetParameters();
    RLFOParameter& target = (*this)[place];
    target.value.compatibilityOrder = orders[0];
    target.maxValue.compatibilityOrder = orders[1];
    target.range.compatibilityOrder = orders[2];
    for (RPluginParameter* const end : {&target.value, &target.maxValue}) {
        if (place == 0)
            parameters.Add(std::make_unique<RangeEnd>(*end, prefix, owner.plugin, target.target));
        else
            parameters.Add(*end, prefix);
    }
    parameters.Add(target.range, prefix);
}

// --- The list ---------------------------------------------------------------------------------------------

RLFOParameter& RParameterToEditContainer::Insert(int32_t place) {
    if (count < maximalCount) ++count;
    if (targets.size() < static_cast<size_t>(count)) targets.emplace_back();
    place = std::clamp(place, 0, count - 1);
    for (int32_t moved = count - 1; moved > place; --moved)
        (*this)[moved] = (*this)[moved - 1];
    return (*this)[place] = RLFOParameter();
}

void RParameterToEditContainer::Remove(int32_t place) {
    if (count == 1) {
        targets[0].isEnabled = false;
        return;
    }
    --count;
    for (; place < count; ++place)
        (*this)[place] = (*this)[place + 1];
    (*this)[count] = RLFOParameter();
}

// Also resets targets that are not in use, because hosts may have set their ranges.
void RParameterToEditContainer::RemoveAll() {
    const RLFOParameter usual;
    for (RLFOParameter& target : targets)
        target = usual;
    targets[0].isEnabled = false;
    count = 1;
}

void RParameterToEditContainer::SetTarget(int32_t place, int32_t parameter) {
    (*this)[place].target.Set(owner.plugin, parameter);
}

void RParameterToEditContainer::FollowParameters(const RParameterReference::Find& find) {
    for (int32_t place = 0; place < count;) {
        if ((*this)[place].target.Follow(owner.plugin, find)) {
            ++place;
            continue;
        }
        if (count == 1) return RemoveAll();
        Remove(place);
    }
}

void RParameterToEditContainer::MoveTargets(double position, bool isTemporary) noexcept {
    for (RLFOParameter& target : GetTargets()) {
        if (!target.isEnabled) continue;
        const RLFOParameter& ranged = target.usesFirstRange ? targets.front() : target;
        owner.MoveParameter(target.target.GetIndex(), target.Map(position, ranged.GetRange()), isTemporary);
    }
}

// --- Learning ---------------------------------------------------------------------------------------------

void RParameterToEditContainer::StartLearning(bool fromNothing) {
    fromNothing |= !HasTargets();
    while (fromNothing && count > 1)
        Remove(count - 1);
    for (RLFOParameter& target : GetTargets()) {
        target.lowestSeen = target.highestSeen = -1;
        target.mustMoveToStay = fromNothing;
    }
    owner.BeginToLearn();
    isLearning = true;
}

RLFOParameter& RParameterToEditContainer::FindTarget(int32_t parameter) {
    for (RLFOParameter& target : GetTargets())
        if (target.target.GetIndex() == parameter) return target;
    RLFOParameter& added = Append();
    added.target.Set(owner.plugin, parameter);
    return added;
}

void RParameterToEditContainer::LearnParameterChange(int32_t parameter, double before, double value) {
    if (owner.plugin.GetParameters().Find(GetKnob())->GetFirstIndex() == parameter) return;
    RLFOParameter& target = FindTarget(parameter);
    target.isEnabled = true;
    if (target.lowestSeen < 0) target.lowestSeen = target.highestSeen = before;
    if (value == target.lowestSeen && value == target.highestSeen) return;
    target.lowestSeen = std::min(target.lowestSeen, value);
    target.highestSeen = std::max(target.highestSeen, value);
    target.value.value.Set(target.lowestSeen);
    target.maxValue.value.Set(target.highestSeen);
    target.range.value.Set(target.highestSeen - target.lowestSeen);
    target.rangeMode = RRangeMode::Interval;
    target.usesFirstRange = false;
}

bool RParameterToEditContainer::IsKept(const RLFOParameter& target) const noexcept {
    if (!isLearning || target.lowestSeen < target.highestSeen) return true;
    if (target.mustMoveToStay) return false;
    return target.lowestSeen < 0 || target.value.value.Get() != target.maxValue.value.Get();
}

void RParameterToEditContainer::StopLearning() {
    for (int32_t place = count - 1; place >= 0; --place)
        if (!IsKept((*this)[place])) Remove(place);
    isLearning = false;
}

// --- Settings ---------------------------------------------------------------------------------------------

void RParameterToEditContainer::StoreTargets(const RStoreContext& context) {
    context.saving ? SaveTargets(context) : LoadTargets(context);
    // Hosts can set the ranges of targets that don't exist yet.
    for (int32_t place = count; place < automatableCount; ++place) {
        const RString name = "Range" + RString::FromInteger(place + 1);
        if (context.saving) context.item->RemoveSubItems(name);
        if (context.saving ? !(*this)[place].HasDefaultRange() : context.item->FindSubItem(name) != nullptr)
            (*this)[place].StoreRange(context.GetSubItem(name));
    }
}

// While the list learns, saves what would remain if learning ended now.
void RParameterToEditContainer::SaveTargets(const RStoreContext& context) {
    context.item->RemoveSubItems(targetName);
    const auto save = [&](RLFOParameter& target) {
        const RStoreContext own = RStoreContext::Save(*context.item->AppendSubItem(targetName));
        target.Store(own, owner.plugin);
        StoreTarget(target, own);
    };
    bool isAnyKept = false;
    for (RLFOParameter& target : GetTargets()) {
        if (!IsKept(target)) continue;
        save(target);
        isAnyKept = true;
    }
    if (isAnyKept) return;
    RLFOParameter none;
    none.isEnabled = false;
    save(none);
}

void RParameterToEditContainer::LoadTargets(const RStoreContext& context) {
    const auto load = [&](RLFOParameter& target, const RStoreContext& own) {
        target.Store(own, owner.plugin);
        StoreTarget(target, own);
    };
    RemoveAll();
    bool isFirst = true;
    for (const auto& item : context.item->GetSubItems()) {
        if (!item->GetName().EqualsNoCase(targetName)) continue;
        load(isFirst ? targets[0] : Append(), RStoreContext::Load(*item));
        isFirst = false;
        if (count == maximalCount) break;
    }
    // Old settings had only one target, stored directly among those of its owner.
    if (isFirst) load(targets[0], context);
}
