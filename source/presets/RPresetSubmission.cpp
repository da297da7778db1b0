#include "presets/RPresetSubmission.h"

#include "foundation/RDateTime.h"
#include "streams/RMemoryStream.h"
#include "streams/net/RWebForm.h"
#include "streams/net/RWebSettings.h"

namespace {

void SetIfGiven(RXMLItem& item, const RString& name, const RString& value) {
    if (!value.IsEmpty()) item.SetAttribute(name, value);
}

RXMLItem MakeDocument(const RXMLItem& settings, const RPresetAuthor& author) {
    RXMLItem document("TESTINGPRESET");
    RXMLItem& preset = document.AppendSubItem("preset")->Assign(settings);
    preset.SetName("preset");
    preset.SetAttribute("name", "TEST " + author.name);
    RXMLItem& details = *document.AppendSubItem("AUTHOR");
    SetIfGiven(details, "Name", author.name);
    SetIfGiven(details, "Email", author.email);
    SetIfGiven(details, "WWW", author.website);
    details.SetText(author.notes);
    return document;
}

RString MakeSummary(const RPresetAuthor& author) {
    RString summary = "TESTING PRESET\n";
    const auto addLine = [&](const RString& caption, const RString& value) {
        if (!value.IsEmpty()) summary += caption + value + "\n";
    };
    addLine("Name: ", author.name);
    addLine("E-mail: ", author.email);
    addLine("WWW: ", author.website);
    addLine("Notes: ", author.notes);
    return summary;
}

}  // namespace

void RSubmitPreset(const RString& productName, const RXMLItem& settings, const RPresetAuthor& author) {
    RMemoryStream document;
    MakeDocument(settings, author).SaveToStream(document);
    RSubmitWebForm(RWebSettings::host + "/submitnoteprog.php",
                   {.subject = (productName + " (preset)").UpperCase(),
                    .token = RMakeFormRequestToken(),
                    .text = MakeSummary(author),
                    .email = author.email,
                    .attachmentName = productName + "presets" + RDateTime::Now().ToText() + ".xml",
                    .attachment = document.ReadAllAsHex(true),
                    .attachmentIsHex = true});
}
