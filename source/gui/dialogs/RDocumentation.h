#pragma once

#include <vector>

#include "foundation/texts/RString.h"
#include "gui/raster/RBitmap.h"
#include "streams/RMemoryStream.h"

class RControl;
class RWindow;
struct RControlHelp;

// Writes what the help tells about windows and all that is in them as a page for a web browser:
//
//     RDocumentation page(path);
//     page.Add(window);  // which is open, so that there is something to see
//     page.Save();
//
// Each control has its picture, in the folder "images" beside the page. What several have in common is told
// once, so a window can be added again when it shows something else. The texts "DTAGS", "DBEGIN",
// "DBEGINMAIN" and "DEND" frame the page (RModule::LoadDocumentation).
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
    const RString folder;  // of its pictures
    const RString picturePrefix;
    RMemoryStream page;
    RBitmap snapshot;  // of the present window
    std::vector<RString> told;
    bool hasKinds = false;  // they have a chapter of their own
    std::vector<Kind> kinds;
};

// The page about one control, in a folder of the user's, opened in his browser; or where he wants it.
void RShowDocumentation(RControl& described);
void RAskForDocumentation(RControl& described);

// A picture of the window, as the next of a hundred files in the folder.
void RSaveScreenshot(RWindow& window, const RString& folder = "C:/");
