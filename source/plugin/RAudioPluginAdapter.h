#pragma once

#include <array>
#include <cstdint>

// The host, as the plug-in calls it. Each host format implements it. Except for GenerateMIDIEvent, the
// plug-in holds none of its locks during a call, because some hosts answer with a call of their own.
class RAudioPluginAdapter {
public:
    // Called when the plug-in or its user, not the host, has changed a parameter. On any thread.
    virtual void SendAutomation(int32_t index, double value) = 0;
    virtual void SendBypassAutomation(bool) {}
    // Called when the user takes hold of a control and when it is released. All values sent in between are
    // one change of each parameter. On the GUI thread.
    virtual void BeginEdit() {}
    virtual void EndEdit() {}
    // Called when there is something to save that is not a host parameter. On the GUI thread. Some hosts save
    // at once, or delete the plug-in, during the call.
    virtual void ReportEdit() {}
    // Sends a MIDI message to the host, at a frame of the block that is being processed. On any thread, also
    // with locks held, so the host only gets it after the block.
    virtual void GenerateMIDIEvent(int32_t frame, const std::array<uint8_t, 4>& message) = 0;
    // Called when RAudioPlugin::GetHostLatency returns a new value.
    virtual void ReportLatency() = 0;
    // Asks for another editor size, in pixels. Returns false if the host refuses.
    virtual bool ChangeEditorSize(int32_t width, int32_t height) = 0;

protected:
    ~RAudioPluginAdapter() = default;
};
