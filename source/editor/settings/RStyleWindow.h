#pragma once

#include "gui/controls/RWindow.h"
#include "gui/styles/RTexturedStyle.h"
#include "presets/RPresetManager.h"
#include "streams/RMemoryStream.h"
#include "streams/xml/RXMLItem.h"

// The colors of a style. All windows show each change at once; Cancel takes all of them back.
class RBaseStyleWindow : public RWindow {
public:
    RBaseStyleWindow(RControl* newOwner, RBaseStyle& newStyle);  // with its definition as a file

    bool IsChanged() const;  // by its user, who has not cancelled it

protected:
    struct Bare {};  // for windows that have more
    RBaseStyleWindow(RControl* newOwner, RBaseStyle& newStyle, Bare);

    void AddColors(RControl& place);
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
    const RXMLItem settingsBefore = GetSettings();
    std::shared_ptr<RMemoryStream> definitionBefore;                      // after another one has been loaded
    std::vector<std::pair<RControlPointer<RWindow>, RSize>> sizesBefore;  // of the open windows
    RPresetManager colors;
};

// How all windows look, and how large everything in them is.
class RStyleWindow final : public RBaseStyleWindow {
public:
    explicit RStyleWindow(RControl* newOwner);

private:
    void AddStyles();
    void AddSizes();
    void Change(const RXMLItem& settings) override { style.Change(settings); }

    RTexturedStyle& style;
};

// Lets the user change the style, and keeps it for the next time unless he has cancelled that: another host
// may have saved one meanwhile.
void RConfigureStyle(RControl& owner);

// As it was when nobody had chosen any. All windows show it at once.
void RResetStyle();
