#pragma once

#include <array>
#include <cstdint>
#include <deque>

#include "foundation/RObject.h"
#include "modulators/RLFOParameter.h"

class RModulation;

// What modulators and multiparameters have in common: a list of targets that they move. The first one is
// always there; while it is disabled and alone, it stands for none.
//
// Who changes the list holds the plug-in's editor lock and its data lock (RModulation::Change), who reads it
// holds one of them. No target ever dies, so that controls and hosts can refer to them: when one is removed,
// those behind it move up by taking over each other's settings.
class RParameterToEditContainer : public RObject {
    template <class Iterator>
    struct Range {
        Range(Iterator from, Iterator to) noexcept : first(from), last(to) {}
        Iterator begin() const noexcept { return first; }
        Iterator end() const noexcept { return last; }

        Iterator first;
        Iterator last;
    };

public:
    static constexpr int32_t maximalCount = 256;

    RModulation& GetModulation() const noexcept { return owner; }  // that it belongs to

    int32_t Count() const noexcept { return count; }
    RLFOParameter& operator[](int32_t place) noexcept { return targets[static_cast<size_t>(place)]; }
    const RLFOParameter& operator[](int32_t place) const noexcept {
        return targets[static_cast<size_t>(place)];
    }
    auto GetTargets() noexcept { return Range{targets.begin(), targets.begin() + count}; }
    auto GetTargets() const noexcept { return Range{targets.begin(), targets.begin() + count}; }
    bool HasTargets() const noexcept { return count > 1 || targets[0].isEnabled; }

    // A new one with the usual settings. In a full list it replaces the last.
    RLFOParameter& Insert(int32_t place);
    RLFOParameter& Append() { return Insert(count); }
    void Remove(int32_t place);
    void RemoveAll();
    void SetTarget(int32_t place, int32_t parameter);
    void FollowParameters(const RParameterReference::Find& find);  // one that is gone is no target any more

    // While it learns, each parameter that the user moves becomes a target, from the lowest to the highest
    // value that he shows, the one before he moved it included. What he only touched is forgotten at the end.
    void StartLearning(bool fromNothing);
    void LearnParameterChange(int32_t parameter, double before, double value);
    void StopLearning();
    bool IsLearning() const noexcept { return isLearning; }

protected:
    explicit RParameterToEditContainer(RModulation& modulation);

    // Hosts can automate the ranges of the first four targets. The orders are those of the value, the maximal
    // value and the width (RPluginParameter::compatibilityOrder).
    static constexpr int32_t publishedCount = 4;
    void AddRangeParameters(int32_t place, const RString& prefix, const std::array<int32_t, 3>& orders);

    // From 0 to 1. On the audio thread, or with the data lock held. For the moment it is as a modulator does
    // it, else as the user.
    void MoveTargets(double position, bool isForNow) noexcept;

    void StoreTargets(const RStoreContext& context);
    virtual void StoreTarget(RLFOParameter& target, const RStoreContext& context) = 0;  // what else it has
    virtual RPluginParameter& GetKnob() = 0;  // its own: to move that by itself is no use

    void CancelLearning() noexcept { isLearning = false; }

    RModulation& owner;

private:
    RLFOParameter& FindTarget(int32_t parameter);             // or a new one
    bool IsKept(const RLFOParameter& target) const noexcept;  // when learning ends now
    void SaveTargets(const RStoreContext& context);
    void LoadTargets(const RStoreContext& context);

    std::deque<RLFOParameter> targets;
    int32_t count = 1;
    RLiveValue<bool> isLearning = false;
};
