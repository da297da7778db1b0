#include "presets/RPresetStore.h"

#include <map>
#include <utility>

#include "foundation/RThrow.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "platform/RDisk.h"
#include "platform/RLock.h"
#include "presets/RPresetItems.h"
#include "streams/RFile.h"
#include "streams/xml/RSharedXMLFile.h"

namespace {

// Old versions kept the file one folder higher. Merges its presets into the current file, once that exists.
void AdoptOlderFile(const RSharedXMLFile& file) {
    const RString& path = file.GetPath();
    const RString older =
        RFile::CombinePath(RFile::GetDirectory(RFile::GetDirectory(path)), RFile::GetFileName(path));
    if (!RFile::Exists(older) || !RFile::Exists(path)) return;
    try {
        RXMLItem oldPresets;
        const auto merge = [&](RXMLItem& presets) {
            RRenameDuplicates(oldPresets, presets);
            return RMergePresets(presets, oldPresets, 0);
        };
        RXMLItem currentPresets = file.Read();
        if (oldPresets.LoadFromFile(older) && merge(currentPresets) > 0)
            file.Change([&](RXMLItem& presets) { merge(presets); });
        RFile::DeleteFile(older);
    } catch (const RException&) {
        // The old file stays, and the next call tries again.
    }
}

// Keeps the files that were read last, for all plug-ins of the process.
class FileCache {
public:
    using Presets = std::shared_ptr<const RXMLItem>;

    Presets Find(const RString& path, int64_t version) {
        const RSynchronizerLock guard(lock);
        const auto found = files.find(path.ToWide());
        return version != 0 && found != files.end() && found->second.version == version
                   ? found->second.presets
                   : nullptr;
    }
    void Add(const RString& path, int64_t version, Presets presets) {
        const RSynchronizerLock guard(lock);
        files[path.ToWide()] = {version, std::move(presets)};
    }

private:
    struct File {
        int64_t version = 0;
        Presets presets;
    };
    RLock lock;
    std::map<std::u16string, File> files;
};
FileCache fileCache;

}  // namespace

RString RPresetStore::GetPresetFilePath() const {
    return RFile::CombinePath(RFile::GetSystemPath(RFile::UserData), GetRootName() + ".xml");
}

RSharedXMLFile RPresetStore::GetFile() const {
    RSharedXMLFile file(GetPresetFilePath(), GetRootName(), RSharedXMLFile::Contents::UserWork);
    AdoptOlderFile(file);
    return file;
}

std::shared_ptr<const RXMLItem> RPresetStore::Read() const {
    const RSharedXMLFile file = GetFile();
    const int64_t version = RDisk::GetModificationStamp(file.GetPath().ToWide());
    if (auto cached = fileCache.Find(file.GetPath(), version)) return cached;
    auto presets = std::make_shared<const RXMLItem>(file.Read());
    fileCache.Add(file.GetPath(), version, presets);
    return presets;
}

void RPresetStore::CompressPresets() const {
    RXMLItem presets = *Read();
    if (RCompressPresets(presets)) Change([](RXMLItem&) {});
}

RString RPresetStore::GetDamagedFilePath() const {
    const RString path = RFile::RemoveExtension(GetPresetFilePath());
    RString unusedPath = path + RString(".damaged.xml");
    for (int32_t number = 2; RFile::Exists(unusedPath); ++number)
        unusedPath = RFormat("{0}.damaged ({1}).xml", path, number);
    return unusedPath;
}

void RPresetStore::RenameDamagedFile() const {
    try {
        Read();
    } catch (const RException& failure) {
        if (failure.GetCode() != RException::InvalidData) throw;
        RFile::RenameFile(GetPresetFilePath(), GetDamagedFilePath());
    }
}

void RPresetStore::Change(const std::function<void(RXMLItem& presets)>& change) const {
    GetFile().Change([&](RXMLItem& presets) {
        change(presets);
        RCompressPresets(presets);
    });
}

void RPresetStore::ChangeItem(const RXMLItem& item,
                              const std::function<void(RXMLItem& currentItem)>& change) const {
    Change([&](RXMLItem& presets) {
        RXMLItem* const currentItem = RFindMatchingItem(presets, item);
        if (!currentItem && item.GetName().EqualsNoCase("preset"))
            RThrow("This preset does not exist any more.");
        if (!currentItem) RThrow("This folder does not exist any more.");
        change(*currentItem);
    });
}
