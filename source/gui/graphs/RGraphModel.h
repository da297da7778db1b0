#pragma once

#include <algorithm>
#include <cmath>
#include <utility>

#include "foundation/threads/RSynchronizerLock.h"
#include "gui/RGeometry.h"
#include "gui/system/RSystemEvent.h"

// Where the pointer is in a graph, in the graph's own values.
struct RGraphPoint {
    double x = 0;
    double y = 0;
    RPointF grid{};         // where the nearest lines of the grid cross
    RPointF pixel{1, 1};    // how much a pixel is, in a style of normal size
    double reach = 1;       // a finger hits less exactly than a mouse, by this factor
    uint8_t modifiers = 0;  // of RSystemEvent, with the buttons that are down
    bool isDoubleClick = false;

    // In such pixels, along the longer way.
    double GetDistance(double toX, double toY) const noexcept {
        return std::max(std::abs(toX - x) / pixel.x, std::abs(toY - y) / pixel.y) / reach;
    }
    // In such pixels, to the right and up.
    RPointF GetWayFrom(const RGraphPoint& other) const noexcept {
        return {(x - other.x) / pixel.x, (y - other.y) / pixel.y};
    }
};

// Something in a graph that one can point at, or take hold of: the third limit, a point of an envelope.
struct RGraphHandle {
    int32_t kind = 0;  // as the model counts them; 0: nothing
    int32_t index = 0;
    int32_t part = 0;

    explicit operator bool() const noexcept { return kind != 0; }
    friend bool operator==(const RGraphHandle&, const RGraphHandle&) noexcept = default;
};

// What one can do to a graph. A model knows neither controls nor pixels: an RGraph tells it what the mouse
// does, and calls Exchange after each step.
class RGraphModel {
public:
    virtual ~RGraphModel() = default;

    virtual RGraphHandle Find(const RGraphPoint& at) = 0;

    // A button goes down. What it takes hold of moves along until it is up again, or until the mouse is taken
    // away. Without a handle, the press is for what lies below. Move gives what is held from now on: nothing,
    // when it has gone.
    virtual RGraphHandle Press(const RGraphPoint& at) { return at.isDoubleClick ? RGraphHandle() : Find(at); }
    // Gives where it stands what is held now. From here on it keeps its distance to the pointer: Move is told
    // where it should go. So it never jumps, neither at first nor when a key changes the way it is dragged.
    virtual RPointF Grab(const RGraphHandle& /*held*/, const RGraphPoint& at) { return {at.x, at.y}; }
    virtual RGraphHandle Move(const RGraphHandle& held, const RGraphPoint& from, const RGraphPoint& to) = 0;
    virtual void End(const RGraphHandle& /*held*/, bool /*isReleased*/) {}
    virtual bool Turn(const RGraphPoint& /*at*/, int32_t /*wheelSteps*/) { return false; }

    // Who has changed what the graph shows, since the last time. Somebody else's change ends a drag: no
    // handle is good any more.
    enum class Change { None, Own, Foreign };
    virtual Change Exchange() { return std::exchange(isChanged, false) ? Change::Own : Change::None; }

protected:
    bool isChanged = false;
};

// A copy, for the thread of the windows, of something that others use and change, too. They hold the lock,
// and a graph holds it only to compare. Whoever changes it first wins, so that no change is lost unseen.
template <class T>
class RGraphCopy {
public:
    RGraphCopy(T& sharedOriginal, RSynchronizer* itsLock) : original(sharedOriginal), lock(itsLock) {
        const RSynchronizerLock guard(lock);
        own = seen = original;
    }

    RGraphModel::Change Exchange() {
        T next = own;  // it takes its memory before the lock, and gives it back behind it
        bool isForeign = false;
        {
            const RSynchronizerLock guard(lock);
            isForeign = !(original == seen);
            if (!isForeign && own == seen) return RGraphModel::Change::None;
            isForeign ? void(next = original) : std::swap(original, next);
        }
        if (isForeign) own = std::move(next);
        seen = own;
        return isForeign ? RGraphModel::Change::Foreign : RGraphModel::Change::Own;
    }

    // Somebody else has changed it since the last Exchange.
    bool IsOutdated() const {
        const RSynchronizerLock guard(lock);
        return !(original == seen);
    }

    T own;

private:
    T seen;
    T& original;
    RSynchronizer* const lock;
};
