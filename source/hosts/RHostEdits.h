#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

// Tells a host when a change by the user begins and ends, so that it can record the change over existing
// automation. `Adapter` is the host adapter, with BeginHostEdit and EndHostEdit. For the GUI thread.
template <class Adapter>
class RHostEdits {
public:
    explicit RHostEdits(Adapter& owner) : adapter(owner) {}

    // Between Begin and End, each parameter that is sent begins only once, and ends with End.
    void Begin() noexcept { isHeld = true; }
    void End() {
        isHeld = false;
        for (const uint32_t parameter : std::exchange(held, {}))
            adapter.EndHostEdit(parameter);
    }

    template <class Sending>
    void Send(uint32_t parameter, const Sending& send) {
        if (std::find(held.begin(), held.end(), parameter) != held.end()) return send();
        if (isHeld) held.push_back(parameter);
        const bool endsNow = !isHeld;
        adapter.BeginHostEdit(parameter);
        send();
        if (endsNow) adapter.EndHostEdit(parameter);
    }

private:
    Adapter& adapter;
    bool isHeld = false;
    std::vector<uint32_t> held;
};
