#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/RObject.h"
#include "modulators/RLFOParameter.h"

class RModulation;

// The common base of modulators and multiparameters: a list of targets that they move. The first target
// always exists; if it is disabled and the only one, the list counts as empty.
//
// To change the list, hold the plug-in's editor lock and its data lock (RModulation::Change); to read it, one
// of them. Targets are never deleted, so controls and hosts can refer to them: when one is removed, those
// after it move up by copying their settings. Editors also show them without a lock.
class RParameterToEditContainer : public RObject {
    using Targets = std::vector<std::unique_ptr<RLFOParameter>>;

    template <class Target>
    struct Range {
        struct Iterator {
            Target& operator*() const noexcept { return **position; }
            Iterator& operator++() noexcept {
                ++position;
                return *this;
            }
            bool operator==(const Iterator&) const noexcept = default;

            Targets::const_iterator position;
        };
        Iterator begin() const noexcept { return {first}; }
        Iterator end() const noexcept { return {first + count}; }

        Targets::const_iterator first;
        int32_t count;
    };

public:
    static constexpr int32_t maximalCount = 256;

    RModulation& GetModulation() const noexcept { return owner; }

    int32_t Count() const noexcept { return count; }
    RLFOParameter& operator[](int32_t index) noexcept { return *targets[static_cast<size_t>(index)]; }
    const RLFOParameter& operator[](int32_t index) const noexcept {
        return *targets[static_cast<size_t>(index)];
    }
    Range<RLFOParameter> GetTargets() noexcept { return {targets.begin(), count}; }
    Range<const RLFOParameter> GetTargets() const noexcept { return {targets.begin(), count}; }
    bool HasTargets() const noexcept { return count > 1 || targets[0]->isEnabled; }

    // Inserts a target with default settings. If the list is full, its last target is lost.
    RLFOParameter& Insert(int32_t index);
    RLFOParameter& Append() { return Insert(count); }
    void Remove(int32_t index);
    void RemoveAll();
    void SetTarget(int32_t index, int32_t parameter);

    // While the list learns, each parameter that the user moves becomes a target. Its range includes all
    // values that it is moved to, and the one before. Targets that are only touched are removed at the end.
    void StartLearning(bool fromScratch);
    void LearnParameterChange(int32_t parameter, double before, double value);
    void StopLearning();
    bool IsLearning() const noexcept { return isLearning; }

protected:
    explicit RParameterToEditContainer(RModulation& modulation);

    // Hosts can automate the ranges of the first four targets. `orders` are the compatibilityOrders of the
    // value, the maximal value and the width.
    static constexpr int32_t automatableCount = 4;
    void AddRangeParameters(int32_t index, const RString& prefix, const std::array<int32_t, 3>& orders);

    // The position ranges from 0 to 1. Call on the audio thread, or with the data lock held. With
    // `isTemporary` the targets move temporarily, as by a modulator; otherwise as by the user.
    void MoveTargets(double position, bool isTemporary) noexcept;

    void StoreTargets(const RStoreContext& context);
    virtual void StoreTarget(RLFOParameter& target, const RStoreContext& context) = 0;  // additional settings
    virtual RPluginParameter& GetKnob() = 0;  // its own knob, which it doesn't learn as a target

    void CancelLearning() noexcept { isLearning = false; }

    RModulation& owner;

private:
    RLFOParameter& FindTarget(int32_t parameter);                 // or adds one
    bool ShouldKeep(const RLFOParameter& target) const noexcept;  // if learning ended now
    void SaveTargets(const RStoreContext& context);
    void LoadTargets(const RStoreContext& context);

    Targets targets;  // has room for all of them from the start, so this list never moves
    std::atomic<int32_t> count = 1;
    RAtomicValue<bool> isLearning = false;
};
