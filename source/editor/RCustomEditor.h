#pragma once

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "adapter/RSoundLevels.h"
#include "editor/RHostKeys.h"
#include "editor/frame/RMainMenu.h"
#include "gui/controls/RWindow.h"
#include "gui/forms/RParameterRows.h"

class RBandEditor;

// The editor window with all of its contents. Between Start and Stop, it follows all changes of the plug-in.
// If the plug-in has no bands, the editor shows its single effect, below an empty panel "UserControls" for
// additional controls.
class RCustomEditor final : public RWindow {
public:
    explicit RCustomEditor(RAudioEffectPluginToAudioPluginAdapter& editedPlugin);
    ~RCustomEditor() override;

    void Start();
    void Stop();
    RHostKeys& GetHostKeys() noexcept { return hostKeys; }
    void ShowMainMenu() { mainMenu.Show(); }

    // Rebuilds everything below the caption, after the user has changed the configuration.
    void Rebuild();
    void StoreSizeAsDefault() const;  // as the size of new editors

    // Returns the space on the screen, without what the host needs for its title bar and buttons.
    RSize GetAvailableSize() const noexcept;
    RSize GetMinimalWindowSize() const noexcept override;

    bool RouteEvent(const RSystemEvent& event) override;
    void OnTimer() override;
    void MarkEdited() override { plugin.MarkEdited(); }

private:
    void CreateContents();
    void AddEffect(RControl& area);
    RSize GetDefaultSize() const;
    RSize FitToScreen(RSize requested) const noexcept;
    void OnSizeChanged() override;

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    RHostKeys hostKeys{*this};
    RMainMenu mainMenu{*this, plugin};
    RParameterRows rows{*this, plugin};
    RSoundLevels levels{plugin};
    RControl* contents = nullptr;  // everything below the caption
    RBandEditor* bands = nullptr;  // inside `contents`; null if the plug-in has no bands
    bool isRunning = false;
    bool isBypassed = false;  // the state that the window shows
};
