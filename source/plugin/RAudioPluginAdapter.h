#pragma once

#include <array>
#include <cstdint>

// The host, as the plug-in calls it: one for each format of host. The plug-in holds none of its locks during
// such a call, since hosts answer some of them with a call of their own.
class RAudioPluginAdapter {
public:
    // A parameter was changed by the plug-in or its user, not by the host. On any thread.
    virtual void SendAutomation(int32_t index, double value) = 0;
    virtual void SendBypassAutomation(bool) {}
    // The user holds a control, and lets it go: whatever values are sent in between, for each parameter it is
    // one change. On the GUI thread.
    virtual void BeginEdit() {}
    virtual void EndEdit() {}
    // There is something to save that the host knows no parameter of. On the GUI thread. Hosts save at once,
    // or delete the plug-in.
    virtual void ReportEdit() {}
    // A MIDI message for the host, at a frame of the block that is being processed. On any thread.
    virtual void GenerateMIDIEvent(int32_t frame, const std::array<uint8_t, 4>& message) = 0;
    // RAudioPlugin::GetHostLatency has a new answer.
    virtual void ReportLatency() = 0;
    // The editor wants another size, in pixels. False when the host refuses.
    virtual bool ChangeEditorSize(int32_t width, int32_t height) = 0;

protected:
    ~RAudioPluginAdapter() = default;
};
