#pragma once

#include <algorithm>
#include <cmath>
#include <utility>

#include "foundation/threads/RSynchronizerLock.h"
#include "gui/RGeometry.h"
#include "gui/system/RSystemEvent.h"

// The position of the pointer, in the values of the graph's axes.
struct RGraphPoint {
    double x = 0;
    double y = 0;
    RPointF grid{};         // the nearest crossing of grid lines
    RPointF pixel{1, 1};    // size of an unscaled pixel, in values
    uint8_t modifiers = 0;  // RSystemEvent::Modifiers: keys and mouse buttons that are down
    bool isDoubleClick = false;

    // Returns the distance in unscaled pixels, horizontally or vertically, whichever is larger.
    double GetDistance(double toX, double toY) const noexcept {
        return std::max(std::abs(toX - x) / pixel.x, std::abs(toY - y) / pixel.y);
    }
    // Returns the movement since another point in unscaled pixels. Right and up are positive.
    RPointF GetOffsetFrom(const RGraphPoint& other) const noexcept {
        return {(x - other.x) / pixel.x, (y - other.y) / pixel.y};
    }
};

// Something in a graph that the user can point at or drag: the third limit, or a point of an envelope.
struct RGraphHandle {
    int32_t kind = 0;  // defined by the model; 0: nothing
    int32_t index = 0;
    int32_t part = 0;

    explicit operator bool() const noexcept { return kind != 0; }
    friend bool operator==(const RGraphHandle&, const RGraphHandle&) noexcept = default;
};

// Handles the mouse for a graph. A model knows neither controls nor screen pixels: an RGraph passes all mouse
// actions to it, and calls Synchronize after each of them.
class RGraphModel {
public:
    virtual ~RGraphModel() = default;

    virtual RGraphHandle Find(const RGraphPoint& mouse) = 0;

    // A mouse button is pressed. Returns the handle to drag until the button is released or the mouse capture
    // is lost. If the handle is empty, the press is passed on to the graph below, except for a press of the
    // right button, which may open a menu of this graph.
    virtual RGraphHandle Press(const RGraphPoint& mouse) {
        return mouse.isDoubleClick ? RGraphHandle() : Find(mouse);
    }
    // Returns the handle to drag from now on, which is empty if the dragged one no longer exists.
    virtual RGraphHandle Move(const RGraphHandle& handle, const RGraphPoint& from, const RGraphPoint& to) = 0;
    virtual void End(const RGraphHandle& /*handle*/, bool /*isReleased*/) {}
    virtual bool OnWheel(const RGraphPoint& /*mouse*/, int32_t /*wheelSteps*/) { return false; }

    // Says who has changed what the graph shows since the last call. A change by anyone but this model ends a
    // drag, because handles may be invalid afterwards.
    enum class Change { None, Own, External };
    virtual Change Synchronize() { return std::exchange(isChanged, false) ? Change::Own : Change::None; }

protected:
    bool isChanged = false;
};

// The GUI thread's own copy of an object that other threads use and change as well. Those hold the lock while
// they do; a graph holds it only to compare and exchange. If both sides have changed the object since the
// last Synchronize, the original wins and replaces the copy.
template <class T>
class RGraphCopy {
public:
    RGraphCopy(T& sharedOriginal, RSynchronizer* newLock) : original(sharedOriginal), lock(newLock) {
        const RSynchronizerLock guard(lock);
        local = synced = original;
    }

    RGraphModel::Change Synchronize() {
        T next = local;  // allocate before the lock is taken, free after it is released
        bool isExternal = false;
        {
            const RSynchronizerLock guard(lock);
            isExternal = !(original == synced);
            if (!isExternal && local == synced) return RGraphModel::Change::None;
            isExternal ? void(next = original) : std::swap(original, next);
        }
        if (isExternal) local = std::move(next);
        synced = local;
        return isExternal ? RGraphModel::Change::External : RGraphModel::Change::Own;
    }

    // Returns true if something else has changed the original since the last Synchronize.
    bool IsOutdated() const {
        const RSynchronizerLock guard(lock);
        return !(original == synced);
    }

    T local;

private:
    T synced;
    T& original;
    RSynchronizer* const lock;
};
