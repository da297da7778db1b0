#include "presets/RPresetStore.h"

#include "foundation/RThrow.h"
#include "presets/RPresetItems.h"
#include "streams/RFile.h"
#include "streams/xml/RSharedXMLFile.h"

namespace {

// Old versions kept the file one folder higher. Its presets join those that are here, once there are any.
void AdoptOlderFile(const RSharedXMLFile& file) {
    const RString& path = file.GetPath();
    const RString older =
        RFile::CombinePath(RFile::GetDirectory(RFile::GetDirectory(path)), RFile::GetFileName(path));
    if (!RFile::Exists(older) || !RFile::Exists(path)) return;
    try {
        RXMLItem oldPresets;
        const auto merge = [&](RXMLItem& presets) { return RMergePresets(presets, oldPresets, 0); };
        RXMLItem present = file.Read();
        if (oldPresets.LoadFromFile(older) && merge(present) > 0)
            file.Change([&](RXMLItem& presets) { merge(presets); });
        RFile::DeleteFile(older);
    } catch (const RException&) {
        // It stays, and the next one tries again.
    }
}

}  // namespace

RString RPresetStore::GetPresetFilePath() const {
    return RFile::CombinePath(RFile::GetSystemPath(RFile::UserData), name + "presets.xml");
}

RSharedXMLFile RPresetStore::GetFile() const {
    RSharedXMLFile file(GetPresetFilePath(), name + "presets", RSharedXMLFile::Contents::UserWork);
    AdoptOlderFile(file);
    return file;
}

RXMLItem RPresetStore::Read() const {
    return GetFile().Read();
}

void RPresetStore::Change(const std::function<void(RXMLItem& presets)>& change) const {
    GetFile().Change([&](RXMLItem& presets) {
        change(presets);
        RCompressPresets(presets);
    });
}

void RPresetStore::ChangeItem(const RXMLItem& shown,
                              const std::function<void(RXMLItem& present)>& change) const {
    Change([&](RXMLItem& presets) {
        RXMLItem* const present = RFindAgain(presets, shown);
        if (!present && shown.GetName().EqualsNoCase("preset"))
            RThrow("This preset does not exist any more.");
        if (!present) RThrow("This folder does not exist any more.");
        change(*present);
    });
}
