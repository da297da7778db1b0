#pragma once

#include "foundation/texts/RString.h"
#include "module/RVersion.h"
#include "values/REditorMode.h"

class RCustomEditor;
class RAudioEffectPluginToAudioPluginAdapter;

// The menu of the editor's "Settings" button, with its commands. It is a member of the editor, because some
// commands rebuild all contents of the editor.
class RMainMenu {
public:
    RMainMenu(RCustomEditor& menuEditor, RAudioEffectPluginToAudioPluginAdapter& editedPlugin)
        : editor(menuEditor), plugin(editedPlugin) {}

    void Show();

    inline static const RString ownVersion = VARNELLE_VERSION;

private:
    void SetDefaultEditorSize();
    void ResetDefaultEditorSize();
    void SetDefaultSettings();
    void SetEditorMode(REditorMode mode);
    void CheckForUpdates();

    RCustomEditor& editor;
    RAudioEffectPluginToAudioPluginAdapter& plugin;
};
