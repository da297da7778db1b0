#pragma once

#include "foundation/texts/RString.h"
#include "module/RVersion.h"
#include "values/REditorMode.h"

class RCustomEditor;
class RAudioEffectPluginToAudioPluginAdapter;

// The menu behind the editor's "Settings" button, and what its rows do. A member of the editor, since some of
// them make all of the editor's contents anew.
class RMainMenu {
public:
    RMainMenu(RCustomEditor& menuEditor, RAudioEffectPluginToAudioPluginAdapter& editedPlugin)
        : editor(menuEditor), plugin(editedPlugin) {}

    void Show();

    inline static const RString ownVersion = VARNELLE_VERSION;

private:
    void SetDefaultEditorSize();
    void ResetDefaultEditorSize();
    void OfferFactorySettings();
    void SetDefaultSettings();
    void SetEditorMode(REditorMode mode);
    void CheckForUpdates();

    RCustomEditor& editor;
    RAudioEffectPluginToAudioPluginAdapter& plugin;
};
