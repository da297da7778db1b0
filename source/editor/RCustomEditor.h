#pragma once

#include <optional>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "adapter/RSoundLevels.h"
#include "editor/RHostKeys.h"
#include "editor/frame/RMainMenu.h"
#include "gui/controls/RWindow.h"
#include "gui/forms/RParameterRows.h"

class RBandEditor;

// The window of the editor, and all that is in it. It keeps itself in step with the plug-in while it runs.
// Of a plug-in without bands, it shows the one effect, below "UserControls", where others may add theirs.
class RCustomEditor final : public RWindow {
public:
    explicit RCustomEditor(RAudioEffectPluginToAudioPluginAdapter& editedPlugin);
    ~RCustomEditor() override;

    void Start();
    void Stop();
    RHostKeys& GetHostKeys() noexcept { return hostKeys; }
    void ShowMainMenu() { mainMenu.Show(); }

    // Makes everything below the title anew, as the user has configured it by now.
    void Rebuild();
    void StoreSizeAsDefault() const;  // for new editors
    void ApplyDefaultSize();          // as for a new one

    // On the screen: its host has a title around it, and often buttons.
    RSize GetRoom() const noexcept;
    RSize GetLeastSize() const noexcept override;

    bool RouteEvent(const RSystemEvent& event) override;
    void OnTimer() override;
    void NoteEdit() override { plugin.NoteEdit(); }

private:
    void CreateContents();
    void AddEffect(RControl& area);
    RSize GetDefaultSize() const;
    RSize FitIntoRoom(RSize wanted) const noexcept;
    void OnSizeChanged() override;
    void CheckHostRoom();

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    RHostKeys hostKeys{*this};
    RMainMenu mainMenu{*this, plugin};
    RParameterRows rows{*this, plugin};
    RSoundLevels levels{plugin};
    RControl* contents = nullptr;  // below the title
    RBandEditor* bands = nullptr;  // in there
    bool isRunning = false;
    bool isBypassed = false;             // as the window shows it
    std::optional<int64_t> hostRoomDue;  // then the host has had its time to give the size that it promised
};
