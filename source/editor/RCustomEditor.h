#pragma once

#include "editor/RHostKeys.h"
#include "gui/controls/RWindow.h"

class RTalvoreAudioEffectPlugin;

// The window of the editor, and all that is in it. It keeps itself in step with the plug-in while it runs.
class RCustomEditor final : public RWindow {
public:
    explicit RCustomEditor(RTalvoreAudioEffectPlugin& editedPlugin);
    ~RCustomEditor() override;

    void Start();
    void Stop();
    RHostKeys& GetHostKeys() noexcept { return hostKeys; }

    // Makes everything anew, as the user has configured it by now.
    void Rebuild();
    void StoreSizeAsDefault() const;  // for new editors

    bool RouteEvent(const RSystemEvent& event) override;
    void OnTimer() override { hostKeys.DeliverWaiting(); }

private:
    void CreateContents();
    void ApplyDefaultSize();
    void OnSizeChanged() override;

    RTalvoreAudioEffectPlugin& plugin;
    RHostKeys hostKeys{*this};
    bool isRunning = false;
};
