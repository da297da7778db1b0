#include "editor/frame/RMainMenu.h"

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "editor/RCustomEditor.h"
#include "editor/midi/RMIDISettingsWindow.h"
#include "editor/settings/RSettingsWindow.h"
#include "editor/settings/RStyleWindow.h"
#include "foundation/RThrow.h"
#include "gui/controls/RHoldWindow.h"
#include "gui/dialogs/RProgressWindow.h"
#include "gui/forms/RMessages.h"
#include "gui/forms/RShowMenu.h"
#include "gui/presets/RFeedbackForms.h"
#include "gui/styles/RBaseStyle.h"
#include "module/RConfiguration.h"
#include "streams/RFile.h"
#include "streams/net/RHTTPStream.h"
#include "streams/net/RWebSettings.h"

void RMainMenu::Show() {
    const RString &host = RWebSettings::host, &address = RWebSettings::contactAddress;
    const REditorMode current = RConfiguration::GetEditorMode();
    const auto mode = [&](const RString& title, REditorMode editorMode) {
        return RMenuRow{.title = title,
                        .info =
                            "Changes the editor mode for all instances of the plugin, the change may need "
                            "restart of your host.",
                        .choose = [this, editorMode] { SetEditorMode(editorMode); },
                        .isChecked = editorMode == current};
    };
    const auto formatInfo = [](const RString& format, const RString& location) {
        return location.IsEmpty() ? RString() : RFormat(RTranslate(format), location);
    };
    const auto page = [&](const RString& title, const RString& info, const RString& path) {
        return RMenuRow{.title = title,
                        .info = info,
                        .icon = RStdIcon::WWW,
                        .choose = [pageAddress = host + path] { RFile::ExecuteWWW(pageAddress); },
                        .isShown = !host.IsEmpty()};
    };

    std::vector<RMenuRow> rows;
    rows.push_back(
        {"Settings", "Displays plugin processing settings defining mostly audio quality and performance.",
         RStdIcon::Process, [this] { RHoldWindow<RSettingsWindow>(editor).Show(&editor, plugin); }});
    rows.push_back({"MIDI settings", "Displays a setup for external MIDI controllers.", RStdIcon::Process,
                    [this] { RShowMIDISettings(editor, plugin); }});
    rows.push_back({"Style", "Shows a style configuration, which defines appearance and size of the plugin.",
                    RStdIcon::Eye, [this] { RConfigureStyle(editor); }});
    rows.push_back({});
    rows.push_back({.title = "Set default editor size",
                    .info = "Sets current size of the GUI as default for all new instances of this plugin.",
                    .icon = RStdIcon::Process,
                    .choose = [this] { SetDefaultEditorSize(); },
                    .isShown = editor.isResizable.horizontal || editor.isResizable.vertical});
    rows.push_back({"Reset default editor size and style",
                    "Reverts to original style and default size of the GUI.", RStdIcon::Process,
                    [this] { ResetDefaultEditorSize(); }});
    rows.push_back({"Set default settings",
                    "Sets current settings as defaults which will be used every time the plugin is open.",
                    RStdIcon::Process, [this] { SetDefaultSettings(); }});
    rows.push_back({});
    rows.push_back(mode("Sliders", REditorMode::Sliders));
    rows.push_back(mode("Knobs", REditorMode::Knobs));
    rows.push_back(mode("Buttons", REditorMode::Buttons));
    rows.push_back({});
    rows.push_back({.title = "Check for updates",
                    .info = "Checks Talvore server for potential updates.",
                    .icon = RStdIcon::Process,
                    .choose = [this] { CheckForUpdates(); },
                    .isShown = !host.IsEmpty()});
    rows.push_back(page("Home", formatInfo("Opens {0}", host), "/plugins/product.php?id=Varnelle"));
    rows.push_back(
        page("Audio tutorials", "Opens Talvore audio processing tutorials page.", "/audiotutorials/"));
    rows.push_back({.title = "Contact support",
                    .info = "Lets you write a message to Talvore.",
                    .icon = RStdIcon::Pencil,
                    .choose = [this] { RShowFeedbackForm(editor, plugin.GetProductName()); },
                    .isShown = !host.IsEmpty()});
    rows.push_back({.title = "Mail support",
                    .info = formatInfo("Opens {0} in your mail client.", address),
                    .icon = RStdIcon::Mail,
                    .choose = [address] { RFile::ExecuteMail(address, "Varnelle"); },
                    .isShown = !address.IsEmpty()});
    RShowMenu(editor, rows);
}

void RMainMenu::SetDefaultEditorSize() {
    editor.StoreSizeAsDefault();
    RShowInformation(editor, "Default editor size has successfully been set.");
}

void RMainMenu::ResetDefaultEditorSize() {
    if (!RAsk(editor, "Are you sure you want to reset the default editor size and style?", false)) return;
    RConfiguration::RemoveDefaultEditorSize(plugin.GetProductName());
    const RString style = RBaseStyle::GetSettingsPath();
    if (RFile::Exists(style)) RFile::DeleteFile(style);
    RShowInformation(editor,
                     "Default editor size and style have successfully been reverted to original settings. "
                     "Please restart your host for the changes to take effect.");
}

void RMainMenu::SetDefaultSettings() {
    RXMLItem current("Settings");
    plugin.Store(RStoreContext::Save(current));
    RConfiguration::SetDefaultSettings(current);
    RShowInformation(editor, "Default settings have successfully been set.");
}

void RMainMenu::SetEditorMode(REditorMode mode) {
    RConfiguration::SetEditorMode(mode);
    editor.Rebuild();
}

namespace {

// Returns the newest version according to the maker's server.
RString FindNewestVersion(const RString& host) try {
    const RURL address = RParseURL(host + "/updatecheck.php");
    RHTTPStream answer;
    answer.OpenGet(address.host, address.path, {{"cmd", "check"}, {"product", "Varnelle"}}, address.port);
    if (!answer.Request(1)) throw RException("There is no such page.");
    if (!answer.ReadLine().EqualsNoCase("OK")) return RMainMenu::ownVersion;
    constexpr int32_t longest = 50;
    const RString version = answer.ReadLine();
    if (version.Length() > longest) throw RException("This is no version.");
    return version;
} catch (const RException&) {
    RThrow("Couldn't connect to Talvore server. Please check your internet connection.");
}

}  // namespace

void RMainMenu::CheckForUpdates() {
    const RString newest = [this] {
        RProgressWindow progress(editor, {.info = "Connecting to server", .canCancel = true});
        return progress.Run<RString>(
            [host = RWebSettings::host](const auto&) { return FindNewestVersion(host); });
    }();
    if (newest.EqualsNoCase(ownVersion)) return RShowInformation(editor, "No new updates have been found.");
    if (RAsk(editor,
             RFormat(RTranslate("There is a newer version {0} available. Would you like to proceed to "
                                "the download page?"),
                     newest)))
        RFile::ExecuteWWW(RWebSettings::host + "/updatecheck.php?cmd=redirect&product=Varnelle");
}
