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
    void Begin() noexcept { isEditing = true; }
    void End() {
        isEditing = false;
        for (const uint32_t parameter : std::exchange(editedParameters, {}))
            adapter.EndHostEdit(parameter);
    }

    template <class SendFunction>
    void Send(uint32_t parameter, const SendFunction& send) {
        if (std::find(editedParameters.begin(), editedParameters.end(), parameter) != editedParameters.end())
            return send();
        if (isEditing) editedParameters.push_back(parameter);
        const bool endsNow = !isEditing;
        adapter.BeginHostEdit(parameter);
        send();
        if (endsNow) adapter.EndHostEdit(parameter);
    }

private:
    Adapter& adapter;
    bool isEditing = false;
    std::vector<uint32_t> editedParameters;
};
