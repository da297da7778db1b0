#pragma once

#include "gui/controls/RWindow.h"
#include "gui/styles/RTexturedStyle.h"
#include "presets/RPresetManager.h"
#include "streams/RMemoryStream.h"
#include "streams/xml/RXMLItem.h"

// Edits the colours of a style. All windows show each change immediately. Cancel undoes all changes.
class RBaseStyleWindow : public RWindow {
public:
    RBaseStyleWindow(RControl* newOwner, RBaseStyle& newStyle);  // can load and save the definition

protected:
    struct Bare {};  // for derived windows, which add their own contents
    RBaseStyleWindow(RControl* newOwner, RBaseStyle& newStyle, Bare);

    void AddColors(RControl& parent);
    RXMLItem GetSettings() const;
    void Set(const RString& setting, const RString& text);

private:
    void LoadDefinitionFile();
    void SaveDefinitionFile();
    void LoadColors(const RXMLItem& preset);
    void SaveColors(RXMLItem& preset) const;
    virtual void Change(const RXMLItem& settings);
    void Cancel();

    RBaseStyle& style;
    const RXMLItem originalSettings = GetSettings();
    std::shared_ptr<RMemoryStream> originalDefinition;  // null until another definition is loaded
    RPresetManager colors;
};

// Lets the user choose the style of all windows, the size of everything in them, and the colours.
class RStyleWindow final : public RBaseStyleWindow {
public:
    explicit RStyleWindow(RControl* newOwner);

private:
    void AddStyles();
    void AddSizes();
    void Change(const RXMLItem& settings) override { style.Change(settings); }

    RTexturedStyle& style;
};

// Opens a window to change the style, and saves the style for the next time.
void RConfigureStyle(RControl& owner);
