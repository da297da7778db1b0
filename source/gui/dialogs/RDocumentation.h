#pragma once

#include <vector>

#include "foundation/texts/RString.h"
#include "gui/raster/RBitmap.h"
#include "streams/RMemoryStream.h"

class RControl;
class RWindow;
struct RControlHelp;

// Writes the help texts of windows and everything in them into a page for a web browser:
//
//     RDocumentation page(path);
//     page.Add(window);  // which is open, so that there is something to see
//     page.Save();
//
// Each control has a picture, in the folder "images" beside the page. Texts that several controls have in
// common are written once, so a window can be added again when it shows something else. The texts "DTAGS",
// "DBEGIN", "DBEGINMAIN" and "DEND" frame the page (RModule::LoadDocumentation).
class RDocumentation {
public:
    explicit RDocumentation(const RString& pagePath);

    void Add(RControl& window);
    void Save();

private:
    struct Kind {
        RString name;
        RString text;
    };

    void AddLine(const RString& text) { page.WriteTextLine(text); }
    void AddFile(const RString& file);
    void Begin(const RControl& first);
    void AddControl(RControl& control);
    void AddSection(const RControl& control, const RString& info);
    void AddKind(const RControl& control, const RControlHelp& help);
    RString MakePicture(const RControl& control, const char* attributes = "", const RString& subfolder = {});

    const RString path;
    const RString folder;  // for the pictures
    const RString picturePrefix;
    RMemoryStream page;
    RBitmap snapshot;                   // of the window that was added last
    std::vector<RString> writtenTexts;  // texts that the page already has
    bool hasKinds = false;              // whether a separate chapter describes the kinds of controls
    std::vector<Kind> kinds;
};

// RShowDocumentation writes the page about one control into a folder of the user's and opens it in the
// browser. RAskForDocumentation asks where to save it.
void RShowDocumentation(RControl& control);
void RAskForDocumentation(RControl& control);

// Saves a picture of the window in the folder, with the next free number from 00 to 99.
void RSaveScreenshot(RWindow& window, const RString& folder = "C:/");
