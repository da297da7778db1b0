#pragma once

#include <functional>
#include <memory>

#include "foundation/texts/RString.h"
#include "streams/xml/RXMLItem.h"

class RSharedXMLFile;

// The file in the user's data folder with all presets of one kind. All instances in all hosts may change it
// at any time, so each change finds its preset or folder again in the current file.
//
//     const RPresetStore store("Varnelle");
//     const std::shared_ptr<const RXMLItem> shown = store.Read();
//     ...
//     store.ChangeItem(*shown->GetSubItems()[3], [](RXMLItem& preset) { preset.Delete(); });
//
// No preset is ever lost: if the file is damaged or can't be read, reading and changing throw, and the file
// stays as it is until the user decides to begin anew.
class RPresetStore {
public:
    explicit RPresetStore(const RString& presetName) : name(presetName) {}

    const RString& GetName() const noexcept { return name; }
    RString GetPresetFilePath() const;

    // Returns an empty item if there are no presets. All callers share the item until the file changes,
    // because thousands of presets take long to read.
    std::shared_ptr<const RXMLItem> Read() const;
    void Change(const std::function<void(RXMLItem& presets)>& change) const;
    // Changes a preset or folder that the user sees: an item of a file that was read. Throws if it is gone.
    void ChangeItem(const RXMLItem& item, const std::function<void(RXMLItem& currentItem)>& change) const;

    // Packs presets that old versions have left open.
    void CompressPresets() const;

    // Renames a damaged file, so that the user starts without presets. Does nothing if the file can be read.
    void RenameDamagedFile() const;
    RString GetDamagedFilePath() const;  // its new path, where there is no file yet

private:
    RString GetRootName() const { return name + "presets"; }
    RSharedXMLFile GetFile() const;

    RString name;
};
