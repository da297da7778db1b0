#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"
#include "streams/xml/RXMLItem.h"
#include "values/REditorMode.h"

// What the user prefers, for every instance in every host. Two files in the user's data folder hold it:
// "GlobalConfiguration.xml" for this product, "RPluginConfiguration.xml" for all of the maker's.
//
// Each question reads its file anew, so that a change in one host holds in all the others; see RReadOnce for
// many of them. What cannot be read is answered with the fallback. A change throws when it cannot be saved.
class RConfiguration {
public:
    // --- This product ------------------------------------------------------------------------------------
    static REditorMode GetEditorMode(REditorMode fallback);
    static void SetEditorMode(REditorMode mode);

    static int32_t GetDefaultBandCount();  // 1 to 6
    static void SetDefaultBandCount(int32_t count);

    // Hosts see the parameters in the order of older versions.
    static bool GetAutomationCompatibilityMode();
    static void SetAutomationCompatibilityMode(bool isOn);

    // Of a new editor, in pixels. Without one the width is 0. It fits on a screen whose work area is so wide.
    struct EditorSize {
        int32_t width = 0;
        int32_t height = 0;
        friend bool operator==(const EditorSize&, const EditorSize&) = default;
    };
    static EditorSize GetDefaultEditorSize(const RString& productName, int32_t workAreaWidth = INT32_MAX);
    static void SetDefaultEditorSize(const RString& productName, const EditorSize& size);
    static void RemoveDefaultEditorSize(const RString& productName);

    // What new instances begin with: a document of the plug-in's settings. False when there is none.
    static bool LoadDefaultSettings(RXMLItem& settings);
    static void SetDefaultSettings(const RXMLItem& settings);
    static void RemoveDefaultSettings();

    // --- All products ------------------------------------------------------------------------------------
    static bool GetSurround();  // hosts see surround channels
    static void SetSurround(bool isOn);

    static bool GetConfirmationEnabled();  // the user is asked before something is destroyed
    static void SetConfirmationEnabled(bool isOn);

    static bool GetOnlinePresetExchange();
    static void SetOnlinePresetExchange(bool isOn);

    static bool LoadTabletMode(bool present);  // `present` holds when the user never chose
    static void SaveTabletMode(bool isOn);
};
