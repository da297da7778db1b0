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
    bool ReadValueText(int32_t, const RString& text, double& result) const override {
        return target.ReadText(plugin, text, result);
    }

private:
    const RAudioPlugin& plugin;
    const RParameterReference& target;
};

}  // namespace

RParameterToEditContainer::RParameterToEditContainer(RModulation& modulation) : owner(modulation) {
    targets.reserve(maximalCount);
    for (int32_t index = 0; index < automatableCount; ++index) {
        RLFOParameter& target = *targets.emplace_back(std::make_unique<RLFOParameter>());
        if (index == 0) continue;
        const RString prefix = "Parameter " + RString::FromInteger(index + 1) + " ";
        for (RPluginParameter* const setting : {&target.value, &target.maxValue, &target.range})
            setting->name = prefix + setting->name;
    }
    targets[0]->isEnabled = false;
}

void RParameterToEditContainer::AddRangeParameters(int32_t index, const RString& prefix,
                                                   const std::array<int32_t, 3>& orders) {
    RHostParameters& parameters = owner.plugin.GetParameters();
    RLFOParameter& target = (*this)[index];
    target.value.compatibilityOrder = orders[0];
    target.maxValue.compatibilityOrder = orders[1];
    target.range.compatibilityOrder = orders[2];
    for (RPluginParameter* const end : {&target.value, &target.maxValue}) {
        if (index == 0)
            parameters.Add(std::make_unique<RangeEnd>(*end, prefix, owner.plugin, target.target));
        else
            parameters.Add(*end, prefix);
    }
    parameters.Add(target.range, prefix);
}

// --- The list ---------------------------------------------------------------------------------------------

RLFOParameter& RParameterToEditContainer::Insert(int32_t index) {
    if (count < maximalCount) {
        if (std::ssize(targets) == count) targets.push_back(std::make_unique<RLFOParameter>());
        ++count;
    }
    index = std::clamp(index, 0, count - 1);
    for (int32_t i = count - 1; i > index; --i)
        (*this)[i] = (*this)[i - 1];
    return (*this)[index] = RLFOParameter();
}

void RParameterToEditContainer::Remove(int32_t index) {
    if (count == 1) {
        targets[0]->isEnabled = false;
        return;
    }
    --count;
    for (; index < count; ++index)
        (*this)[index] = (*this)[index + 1];
    (*this)[count] = RLFOParameter();
}

// Also resets targets that are not in use, because hosts may have set their ranges.
void RParameterToEditContainer::RemoveAll() {
    const RLFOParameter defaultTarget;
    for (const auto& target : targets)
        *target = defaultTarget;
    targets[0]->isEnabled = false;
    count = 1;
}

void RParameterToEditContainer::SetTarget(int32_t index, int32_t parameter) {
    (*this)[index].target.Set(owner.plugin, parameter);
}

void RParameterToEditContainer::MoveTargets(double position, bool isTemporary) noexcept {
    for (RLFOParameter& target : GetTargets()) {
        if (!target.isEnabled) continue;
        const RLFOParameter& rangeSource = target.usesFirstRange ? *targets.front() : target;
        owner.MoveParameter(target.target.GetIndex(), target.Map(position, rangeSource.GetRange()),
                            isTemporary);
    }
}

// --- Learning ---------------------------------------------------------------------------------------------

void RParameterToEditContainer::StartLearning(bool fromScratch) {
    fromScratch |= !HasTargets();
    while (fromScratch && count > 1)
        Remove(count - 1);
    for (RLFOParameter& target : GetTargets()) {
        target.lowestLearned = target.highestLearned = -1;
        target.removeIfUnmoved = fromScratch;
    }
    owner.PrepareToLearn();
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
    if (target.lowestLearned < 0) target.lowestLearned = target.highestLearned = before;
    if (value == target.lowestLearned && value == target.highestLearned) return;
    target.lowestLearned = std::min(target.lowestLearned, value);
    target.highestLearned = std::max(target.highestLearned, value);
    target.value.value.Set(target.lowestLearned);
    target.maxValue.value.Set(target.highestLearned);
    target.range.value.Set(target.highestLearned - target.lowestLearned);
    target.rangeMode = RRangeMode::Interval;
    target.usesFirstRange = false;
}

bool RParameterToEditContainer::ShouldKeep(const RLFOParameter& target) const noexcept {
    if (!isLearning || target.lowestLearned < target.highestLearned) return true;
    if (target.removeIfUnmoved) return false;
    return target.lowestLearned < 0 || target.value.value.Get() != target.maxValue.value.Get();
}

void RParameterToEditContainer::StopLearning() {
    for (int32_t index = count - 1; index >= 0; --index)
        if (!ShouldKeep((*this)[index])) Remove(index);
    isLearning = false;
}

// --- Settings ---------------------------------------------------------------------------------------------

void RParameterToEditContainer::StoreTargets(const RStoreContext& context) {
    context.saving ? SaveTargets(context) : LoadTargets(context);
    // Hosts can set the ranges of targets that don't exist yet.
    for (int32_t index = count; index < automatableCount; ++index) {
        const RString name = "Range" + RString::FromInteger(index + 1);
        if (context.saving) context.item->RemoveSubItems(name);
        if (context.saving ? !(*this)[index].HasDefaultRange() : context.item->FindSubItem(name) != nullptr)
            (*this)[index].StoreRange(context.GetSubItem(name));
    }
}

// While the list learns, saves what would remain if learning ended now.
void RParameterToEditContainer::SaveTargets(const RStoreContext& context) {
    context.item->RemoveSubItems(targetName);
    const auto save = [&](RLFOParameter& target) {
        const RStoreContext subContext = RStoreContext::Save(*context.item->AppendSubItem(targetName));
        target.Store(subContext, owner.plugin, owner.dataLock);
        StoreTarget(target, subContext);
    };
    bool hasKeptAny = false;
    for (RLFOParameter& target : GetTargets()) {
        if (!ShouldKeep(target)) continue;
        save(target);
        hasKeptAny = true;
    }
    if (hasKeptAny) return;
    RLFOParameter emptyTarget;
    emptyTarget.isEnabled = false;
    save(emptyTarget);
}

void RParameterToEditContainer::LoadTargets(const RStoreContext& context) {
    const auto load = [&](RLFOParameter& target, const RStoreContext& subContext) {
        target.Store(subContext, owner.plugin, owner.dataLock);
        StoreTarget(target, subContext);
    };
    RemoveAll();
    bool isFirst = true;
    for (const auto& item : context.item->GetSubItems()) {
        if (!item->GetName().EqualsNoCase(targetName)) continue;
        load(isFirst ? *targets[0] : Append(), RStoreContext::Load(*item));
        isFirst = false;
        if (count == maximalCount) break;
    }
    // Old settings had only one target, stored directly among those of its owner.
    if (isFirst) load(*targets[0], context);
}
