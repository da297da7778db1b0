#include "streams/xml/RSharedXMLFile.h"

#include "foundation/RException.h"
#include "foundation/RSynchronizerLock.h"
#include "platform/RFileLock.h"
#include "streams/RFile.h"
#include "streams/RMemoryStream.h"
#include "streams/RStdFileStream.h"

RXMLItem RSharedXMLFile::Read() const {
    RXMLItem root;
    try {
        if (root.LoadFromFile(path)) return root;
    } catch (const RException&) {
    }
    return RXMLItem(name);
}

// What exists but can't be read now must not be replaced: only a missing file and a damaged one begin anew.
RXMLItem RSharedXMLFile::ReadForChange() const {
    RXMLItem root;
    if (!RFile::Exists(path)) return root;
    RMemoryStream contents;
    RStdFileStream(path, RFileMode::Read).CopyTo(contents);
    contents.Seek(0);
    try {
        if (root.LoadFromStream(contents)) return root;
    } catch (const RException&) {
        contents.Seek(0);
        RFile::Save(RFile::ChangeExtension(path, "damaged.xml"),
                    [&](RStream& copy) { contents.CopyTo(copy); });
    }
    return RXMLItem();
}

void RSharedXMLFile::Change(const std::function<void(RXMLItem& root)>& change) const {
    constexpr int32_t patienceMilliseconds = 5000;  // a change takes some milliseconds
    RFile::CreatePath(RFile::GetDirectory(path));
    RFileLock lock(RFile::ChangeExtension(path, "lock").ToWide());
    const RSynchronizerLock guard(lock, patienceMilliseconds);
    RXMLItem root = ReadForChange();
    change(root);
    root.SetName(name);
    root.SaveToFile(path, true);
}
