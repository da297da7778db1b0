#pragma once

#include "gui/controls/RWindow.h"
#include "gui/styles/RTexturedStyle.h"
#include "presets/RPresetManager.h"
#include "streams/xml/RXMLItem.h"

// How all windows look, and how large everything in them is. They show each change at once; Cancel takes all
// of them back.
class RStyleWindow final : public RWindow {
public:
    explicit RStyleWindow(RControl* newOwner);

private:
    void AddStyles();
    void AddSizes();
    void AddColors();

    RXMLItem GetSettings() const;
    void Set(const RString& setting, const RString& text);
    void LoadColors(const RXMLItem& preset);
    void SaveColors(RXMLItem& preset) const;
    void Cancel();

    RTexturedStyle& style;
    const RXMLItem settingsBefore = GetSettings();
    std::vector<std::pair<RControlPointer<RWindow>, RSize>> sizesBefore;  // of the open windows
    RPresetManager colors;
};

// Lets the user change the style, and keeps it for the next time however he leaves the window.
void RConfigureStyle(RControl& owner);
