#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"
#include "streams/xml/RXMLItem.h"
#include "values/REditorMode.h"

// The user's preferences, which apply to every instance in every host. They are stored in two files in
// the user's data folder: "GlobalConfiguration.xml" for this product, "RPluginConfiguration.xml" for
// all products of the maker.
//
// Each getter reads its file again, so that a change in one host takes effect in all others. If a preference
// can't be read, the getter returns its default. Setters throw if the change can't be saved.
class RConfiguration {
public:
    // --- This product ------------------------------------------------------------------------------------
    static REditorMode GetEditorMode();
    static void SetEditorMode(REditorMode mode);

    static int32_t GetDefaultBandCount();  // 1 to 6
    static void SetDefaultBandCount(int32_t count);

    // If this is on, hosts see the parameters in the order of older versions.
    static bool GetAutomationCompatibilityMode();
    static void SetAutomationCompatibilityMode(bool isOn);

    // The size of a new editor, in pixels. If the user has set none, the width is 0. The returned width fits
    // on a screen with the given work area.
    struct EditorSize {
        int32_t width = 0;
        int32_t height = 0;
        friend bool operator==(const EditorSize&, const EditorSize&) = default;
    };
    static EditorSize GetDefaultEditorSize(const RString& productName, int32_t workAreaWidth = INT32_MAX);
    static void SetDefaultEditorSize(const RString& productName, const EditorSize& size);
    static void RemoveDefaultEditorSize(const RString& productName);

    // The settings with which new instances start, as an XML document. Returns false if there are none.
    static bool LoadDefaultSettings(RXMLItem& settings);
    static void SetDefaultSettings(const RXMLItem& settings);

    // --- All products ------------------------------------------------------------------------------------
    static bool GetSurround();  // hosts see surround channels
    static void SetSurround(bool isOn);

    static bool GetConfirmationEnabled();  // ask the user before settings are lost
    static void SetConfirmationEnabled(bool isOn);

    static bool GetOnlinePresetExchange();
    static void SetOnlinePresetExchange(bool isOn);

    static bool LoadTabletMode(bool fallback);  // returns `fallback` if the user has never chosen
    static void SaveTabletMode(bool isOn);
};
