#include "gui/dialogs/RDocumentation.h"

#include <algorithm>
#include <functional>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/dialogs/RDialogWindow.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/dialogs/RControlHelp.h"
#include "gui/dialogs/RFileDialog.h"
#include "module/RModule.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"

namespace {

// --- Texts -----------------------------------------------------------------------------------------------

RString ToHTML(RString markup) {
    for (const char* const name : {"name", "shortcut", "shortcutnop", "control", "value", "range",
                                   "reference", "symbol", "example", "cred", "cblue", "cgreen"}) {
        const RString tag = RString::FromStaticText(name);
        markup.ReplaceNoCase("<" + tag + ">", "<span class=\"" + tag + "\">");
        markup.ReplaceNoCase("</" + tag + ">", "</span>");
    }
    constexpr const char* others[][2] = {{"<p>", "<br />"},  {"</p>", ""},      {"<l1>", "<h2>"},
                                         {"</l1>", "</h2>"}, {"<l2>", "<h1>"},  {"</l2>", "</h1>"},
                                         {"<l3>", "<h1>"},   {"</l3>", "</h1>"}};
    for (const auto& [tag, replacement] : others)
        markup.ReplaceNoCase(RString::FromStaticText(tag), RString::FromStaticText(replacement));
    return markup;
}

// Replaces all icons in a text. Returns true if there were any.
bool ReplaceIcons(RString& markup, const std::function<RString()>& makeReplacement) {
    int32_t from = 0;
    for (int32_t at = 0; (at = markup.FindNoCase("<img icon", from)) >= 0;) {
        const int32_t end = markup.FindChar(u'>', at);
        if (end < 0) break;
        const RString replacement = makeReplacement();
        markup.Remove(at, end + 1 - at);
        markup.Insert(at, replacement);
        from = at + replacement.Length();
    }
    return from > 0;
}

// Returns the name in a help text, which is what the text is about.
RString FindSubject(const RString& info) {
    const RString begin = "<name>";
    const int32_t from = info.FindNoCase(begin), to = info.FindNoCase("</name>");
    return from < 0 || to < from ? RString()
                                 : info.SubString(from + begin.Length(), to - from - begin.Length());
}

// The result needs no escaping in file names and links.
RString MakeFileName(const RString& text) {
    std::u16string name = text.ToWide();
    std::replace_if(
        name.begin(), name.end(),
        [](char16_t unit) {
            return !((unit >= u'0' && unit <= u'9') || (unit >= u'A' && unit <= u'Z') ||
                     (unit >= u'a' && unit <= u'z'));
        },
        u'_');
    return RString::FromWideText(name);
}

// Returns the control's name after those of all its parents, beginning with the window.
RString GetFullName(const RControl& control) {
    constexpr int32_t maximalLength = 56;
    const RString name = control.GetName().SubString(0, maximalLength);
    const RControl* const parent = control.GetParent();
    const RString before = parent ? GetFullName(*parent) : RString();
    return before.IsEmpty() || name.IsEmpty() ? before + name : before + RString("_") + name;
}

const char* const centered = " align=\"center\"";
const RString kindFolder = "controls";

// Returns the product's name without that of its maker.
RString WithoutMaker(RString name) {
    name.ReplaceNoCase("Talvore ", {});
    return name;
}

// Shows the wait cursor. The base class restores the previous one.
class Wait : RBusyCursorPause {
public:
    Wait() { RWindows::Get().SetOverrideCursor(RStdCursor::Wait); }
};

}  // namespace

// --- The page --------------------------------------------------------------------------------------------

RDocumentation::RDocumentation(const RString& pagePath)
    : path(pagePath),
      folder(RFile::CombinePath(RFile::GetDirectory(path), "images")),
      picturePrefix(MakeFileName(RFile::GetFileTitle(path)) + "--") {
    // Delete the pictures of the page that this one replaces.
    for (const RString& file : RFile::CollectFiles(folder, {.recursive = true}))
        if (RFile::GetFileName(file).FindNoCase(picturePrefix) == 0) RFile::DeleteFile(file);
    RFile::CreatePath(RFile::CombinePath(folder, kindFolder));
}

// Adds a text file, if a developer has put one there.
void RDocumentation::AddFile(const RString& file) {
    if (RFile::Exists(file)) RStdFileStream(file, RFileMode::Read).CopyTo(page);
}

void RDocumentation::Begin(const RControl& first) {
    const RWindow& window = first.GetWindow();
    AddLine("<!DOCTYPE HTML PUBLIC \"-//W3C//DTD HTML 4.01 Transitional//EN\">");
    AddLine("<?xml version=\"1.0\" encoding=\"utf-8\"?><html xmlns=\"http://www.w3.org/1999/xhtml\">");
    AddLine("<head>");
    AddLine("<title>" + RSTML::Escape(window.GetCaption()) + "</title>");
    AddLine(RModule::LoadDocumentation("DTAGS"));
    AddLine("<link rel=\"stylesheet\" href=\"styles.css\" type=\"text/css\" />");
    AddLine("</head>");
    AddLine("<body>");
    AddFile("C:/GENDOC_INTRO.txt");
    AddLine(RModule::LoadDocumentation("DBEGIN"));
    if (window.IsEmbedded() && &first == &window) AddLine(RModule::LoadDocumentation("DBEGINMAIN"));
    RControlHelp help;
    help.Add(first);
    const bool isUndocumented = help.info.IsEmpty() && RCollectHelpOfParts(first).empty();
    hasKinds = !window.GetOwner() || isUndocumented;  // otherwise there would be nothing to tell about it
}

void RDocumentation::Add(RControl& window) {
    const Wait wait;
    if (page.GetSize() == 0) Begin(window);
    RWindows::GetSystem().CopyWindowImage(window.GetWindow(), snapshot);
    AddControl(window);
}

void RDocumentation::AddControl(RControl& control) {
    RControlHelp help;
    help.Add(control);
    AddSection(control, help.info);
    AddKind(control, help);
    for (RControl* const part : RGetVisibleParts(control))
        AddControl(*part);
}

// A text that several controls have in common is written once.
void RDocumentation::AddSection(const RControl& control, const RString& info) {
    const bool isWindow = control.GetControlType() == RControlType::Window;
    const bool isFrame = isWindow || control.GetControlType() == RControlType::Panel ||
                         control.GetControlType() == RControlType::Control;
    RString subject = FindSubject(info);
    if (subject.IsEmpty() && isFrame) subject = RSTML::Escape(control.GetCaption());
    if (info.IsEmpty() && subject.IsEmpty()) return;
    if (!info.IsEmpty()) {
        if (std::find(writtenTexts.begin(), writtenTexts.end(), info) != writtenTexts.end()) return;
        writtenTexts.push_back(info);
    }

    constexpr int32_t minimalFrameSize = 8;  // in pixels, to be worth a picture of its own
    const RSize size = control.GetSize();
    const bool hasIcon = ReplaceIcons(subject, [&] { return MakePicture(control); });
    if (isFrame && std::max(size.width, size.height) >= minimalFrameSize) {
        const RString heading = isWindow ? RString("h1") : RString("h2");
        AddLine("\n\n<" + heading + ">" + subject + "</" + heading + ">\n" + MakePicture(control, centered));
    } else {
        AddLine("\n\n<h3>" + (hasIcon ? RString() : MakePicture(control) + "\n") + subject + "</h3>");
    }
    RString text = ToHTML(info);
    ReplaceIcons(text, [] { return RString("the"); });
    for (const RString& tag : {RString(), RString("<span class=\"reference\">")})
        text.ReplaceNoCase("the " + tag + "the ", "the " + tag);  // from "the <img icon=add> button"
    if (!text.IsEmpty()) AddLine("<p>\n" + text + "\n</p>");
}

// Describes each kind of control once, with a picture of the first one on the page.
void RDocumentation::AddKind(const RControl& control, const RControlHelp& help) {
    const auto isSame = [&](const Kind& kind) { return kind.name.EqualsNoCase(help.kind); };
    if (!hasKinds || help.kind.IsEmpty() || std::any_of(kinds.begin(), kinds.end(), isSame)) return;
    RString text = "<h2>" + help.kind + "</h2>\n\n" + MakePicture(control, centered, kindFolder) +
                   "\n\n<div class=\"controltypeinfo\">" + help.description + "</div>\n\n<ul>";
    for (const RString& action : help.actions)
        text += "<li>" + action + "</li>\n";
    kinds.push_back({help.kind, ToHTML(text + "</ul>")});
}

// Saves a picture of the control and returns its HTML tag. Returns nothing for a control that can't be seen.
RString RDocumentation::MakePicture(const RControl& control, const char* attributes,
                                    const RString& subfolder) {
    constexpr int32_t longestPath = 250;
    const RRect area =
        RRect::FromCorner(control.GetWindowPosition(), control.GetSize()).Intersection(snapshot.Bounds());
    if (area.IsEmpty()) return {};
    RBitmap picture(area.Size());
    picture.CopyRect(picture.Bounds(), snapshot, area.Corner());

    const RString target = RFile::CombinePath(folder, subfolder);
    const RString title = (picturePrefix + MakeFileName(GetFullName(control)))
                              .SubString(0, std::max(longestPath - target.Length(), picturePrefix.Length()));
    RString name = title + ".png";
    for (int64_t number = 0; number < 1000 && RFile::Exists(RFile::CombinePath(target, name)); ++number)
        name = title + RString::FromInteger(number) + ".png";
    RFile::Save(RFile::CombinePath(target, name), [&](RStream& file) { picture.SavePNG(file); });
    return "<img src=\"images/" + (subfolder.IsEmpty() ? RString() : subfolder + "/") + name + "\"" +
           RString::FromStaticText(attributes) + " />";
}

void RDocumentation::Save() {
    for (const char* const file : RDocumentationFiles)
        AddFile(RString::FromStaticText(file));
    for (int64_t number = 1; number <= 9; ++number)
        AddFile("C:/GENDOC_" + RString::FromInteger(number) + ".txt");
    if (hasKinds) {
        AddLine("\n\n\n\n<br /><h1>Control specification</h1><br />\n");
        AddLine(RTranslate(
            "<p>Here we will discuss the general properties of all application controls. As a most important "
            "rule you should note, that you can always use any question mark button or F1 key with mouse "
            "cursor at a specified control to get detailed information about what it does and how to use it. "
            "If the F1 key does not work, it is possible that some other application is using it, so please "
            "try holding Ctrl, Alt, Shift or any combination.</p>"));
        std::sort(kinds.begin(), kinds.end(),
                  [](const Kind& a, const Kind& b) { return a.name.CompareNoCase(b.name) < 0; });
        for (const Kind& kind : kinds)
            AddLine(kind.text + "\n\n");
    }
    AddLine(RModule::LoadDocumentation("DEND"));
    AddFile("C:/GENDOC_OUTRO.txt");
    AddLine("</body>");
    page.Seek(0);
    RFile::Save(path, [&](RStream& file) { page.CopyTo(file); });
}

// --- For users and developers ----------------------------------------------------------------------------

namespace {

void Generate(RControl& control, const RString& path) {
    RDocumentation page(path);
    page.Add(control);
    page.Save();
}

}  // namespace

void RShowDocumentation(RControl& control) {
    const RString name = MakeFileName(WithoutMaker(control.GetName()));
    const RString all = RFile::CombineWithFolderOf(RModule::GetModuleDataPath(), "Documentations");
    const RString path = RFile::CombinePath(RFile::CombinePath(all, name), name + "_documentation.htm");
    Generate(control, path);
    RFile::ExecuteWWW(path);
}

void RAskForDocumentation(RControl& control) {
    const std::optional<RString> path = RAskFile(control, {.name = "generatedocumentation",
                                                           .title = "Generate documentation",
                                                           .filters = {{"HTM files", "htm"}},
                                                           .isSaved = true});
    if (path) Generate(control, *path);
}

void RSaveScreenshot(RWindow& window, const RString& folder) {
    const Wait wait;
    RBitmap picture;
    RWindows::GetSystem().CopyWindowImage(window, picture);
    const RString name = WithoutMaker(RFile::GetFileName(RModule::GetModuleDataPath()));
    RString path;
    for (int64_t number = 0; number < 100; ++number) {
        path = RFile::CombinePath(folder, name) + RString::FromInteger(number, 10, 2, u'0') + ".png";
        if (!RFile::Exists(path)) break;
    }
    RFile::Save(path, [&](RStream& file) { picture.SavePNG(file); });
}
