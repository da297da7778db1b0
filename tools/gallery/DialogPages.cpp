#include "Pages.h"

#include <random>

#include "foundation/RException.h"
#include "gui/controls/dialogs/REditTextDialog.h"
#include "gui/dialogs/RFileDialog.h"
#include "gui/dialogs/RHelpWindow.h"
#include "gui/dialogs/RProgressWindow.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"

namespace {

std::unique_ptr<RWindow> MakePrompt(RWindow& owner) {
    return std::make_unique<REditTextDialog>(
        owner, REditTextDialog::Question{.info = "Enter name of the new preset", .text = "Preset 1"});
}

// Gives a page a temporary folder of its own, so that a test may delete all files that the page shows.
class ExampleFiles {
protected:
    ExampleFiles()
        : folder(RFile::CombinePath(RFile::GetSystemPath(RFile::Temp),
                                    "Varnelle gallery " + RString::FromUnsigned(std::random_device()()))) {
        for (const char* const name : {"Echoes/Dub", "Echoes/Slap", "Guitar", "Voice"})
            RFile::CreatePath(RFile::CombinePath(folder, RString::FromStaticText(name)));
        for (const char* const name : {"Dub echoes", "Guitar", "Voice, wide"})
            RStdFileStream(RFile::CombinePath(folder, RString::FromStaticText(name) + ".rpresets"),
                           RFileMode::Create);
    }
    ~ExampleFiles() {
        RGuard("ExampleFiles", [&] { RFile::WalkPath(folder, &RFile::DeleteEntry); });
    }

    const RString folder;
};

class FilesPage : private ExampleFiles, public RFileDialog {
public:
    explicit FilesPage(RWindow& pageOwner)
        : RFileDialog(pageOwner, {.name = "files",
                                  .title = "Export preset directory",
                                  .filters = {{"Preset directories", "rpresets"}},
                                  .isSaved = true,
                                  .fileName = "Guitar",
                                  .rootPath = folder}) {}
};

std::unique_ptr<RWindow> MakeFiles(RWindow& owner) {
    return std::make_unique<FilesPage>(owner);
}

std::unique_ptr<RWindow> MakeProgress(RWindow& owner) {
    auto window = std::make_unique<RProgressWindow>(
        owner, RProgressWindow::Task{.info = "Searching for internet connection for online preset exchange",
                                     .end = 100,
                                     .barCount = 2,
                                     .canCancel = true});
    window->SetValue(62);
    return window;
}

std::unique_ptr<RWindow> MakeHelp(RWindow& owner) {
    return std::make_unique<RHelpWindow>(
        owner,
        RString("<center invert=1 singleline=1><l2>Control "
                "meaning</l2></center><justify><s/></justify><name>Feedback</name> determines how much of "
                "the signal is returned to the input after the delay time.<p/><center invert=1 "
                "singleline=1><l2>General control usage</l2></center><tr><td><justify></justify>Knob is an "
                "alternative to trackers, which simulates physical knobs.<li><control>Right mouse "
                "button</control> selects default value.</li><li><control>Mouse wheel</control>, "
                "<control>arrow keys</control> and vertical drag using <control>middle mouse "
                "button</control> or using <control>left mouse button while holding Ctrl</control> modifies "
                "the value more accurately.</li></td></tr>"),
        true);
}

constexpr Page pages[] = {{"prompt", nullptr, MakePrompt},
                          {"files", nullptr, MakeFiles},
                          {"progress", nullptr, MakeProgress},
                          {"help", nullptr, MakeHelp}};

}  // namespace

std::span<const Page> GetDialogPages() {
    return pages;
}
