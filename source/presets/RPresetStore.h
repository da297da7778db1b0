#pragma once

#include <functional>
#include <memory>

#include "foundation/events/REvent.h"
#include "foundation/texts/RString.h"
#include "streams/xml/RXMLItem.h"

class RSharedXMLFile;

// The file in the user's data folder that holds his presets of one kind. All instances in all hosts read and
// change it at any time, so nobody keeps what he has read: a change finds again what it is about.
//
//     const RPresetStore store("Varnelle");
//     const std::shared_ptr<const RXMLItem> shown = store.Read();
//     ...
//     store.ChangeItem(*shown->GetSubItems()[3], [](RXMLItem& preset) { preset.Delete(); });
//
// No preset is ever lost: a file that is damaged or can't be read makes both throw and stays as it is, until
// its user wants to begin anew.
class RPresetStore {
public:
    explicit RPresetStore(const RString& presetName) : name(presetName) {}

    const RString& GetName() const noexcept { return name; }
    RString GetPresetFilePath() const;

    // Empty when there are none. All who ask share the same item, until the file changes: thousands of
    // presets take long to read.
    std::shared_ptr<const RXMLItem> Read() const;
    void Change(const std::function<void(RXMLItem& presets)>& change) const;
    // What the user does to a preset or a folder that he sees: one of a file that was read. Throws when it is
    // gone by now.
    void ChangeItem(const RXMLItem& shown, const std::function<void(RXMLItem& present)>& change) const;

    // Somebody has changed presets of any kind, in whatever window. On the GUI thread.
    static REvent<ROnNotifyParams> changed;

    // A folder as a file of its own, for other users. All that has been exported can be imported, also a
    // single preset. Presets of another kind throw, and so does a file that has nothing to do with presets.
    void ExportFolder(const RXMLItem& folder, const RString& path) const;
    std::shared_ptr<const RXMLItem> ImportFolder(const RString& path) const;

    // Packs what old versions have left open.
    void CompressPresets() const;

    // Gives a damaged file another name, so that there are none. Nothing happens to one that can be read.
    RString GetDamagedFilePath() const;
    void SetDamagedFileAside() const;

private:
    RString GetRootName() const { return name + "presets"; }
    RSharedXMLFile GetFile() const;

    RString name;
};
