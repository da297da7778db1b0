#include "streams/xml/RSharedXMLFile.h"

#include "foundation/RThrow.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "platform/RFileLock.h"
#include "streams/RFile.h"
#include "streams/RMemoryStream.h"
#include "streams/RStdFileStream.h"

RXMLItem RSharedXMLFile::Read() const {
    if (contents == Contents::UserWork) return ReadForChange();
    RXMLItem root;
    try {
        if (root.LoadFromFile(path)) return root;
    } catch (const RException&) {
    }
    return RXMLItem(name);
}

// Returns an empty item if the file doesn't exist or is empty, or if it contains damaged preferences. Throws
// if it exists but can't be read at the moment, because then it must not be replaced.
RXMLItem RSharedXMLFile::ReadForChange() const {
    RXMLItem root(name);
    if (!RFile::Exists(path)) return root;
    RMemoryStream document;
    try {
        RStdFileStream(path, RFileMode::Read).CopyTo(document);
    } catch (const RException& failure) {
        throw RException(failure.GetMessageText());  // without InvalidData, which stands for damage
    }
    document.Seek(0);
    try {
        if (root.LoadFromStream(document)) return root;
    } catch (const RException& damage) {
        if (contents == Contents::UserWork)
            throw RException(
                damage.GetMessageText() + " " + RFormat(RTranslate("File \"{0}\" stays as it is."), path),
                RException::InvalidData);
        document.Seek(0);
        RFile::Save(RFile::ChangeExtension(path, "damaged.xml"),
                    [&](RStream& copy) { document.CopyTo(copy); });
    }
    return RXMLItem(name);
}

void RSharedXMLFile::Change(const std::function<void(RXMLItem& root)>& change) const {
    constexpr int32_t timeoutMilliseconds = 5000;  // a change takes some milliseconds
    RFile::CreatePath(RFile::GetDirectory(path));
    RFileLock lock(RFile::ChangeExtension(path, "lock").ToWide());
    switch (lock.Lock(timeoutMilliseconds)) {
        case 0:
            break;
        case 1:
            RThrow("File \"{0}\" is held by another program.", path);
        default:
            RThrowSystemError("File \"{0}\" can't be changed now.", path);
    }
    RXMLItem root = ReadForChange();
    change(root);
    root.SetName(name);
    root.SaveToFile(path, contents == Contents::Preferences);
}
