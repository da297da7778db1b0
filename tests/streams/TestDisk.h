#pragma once

#include <random>
#include <string>
#include <string_view>

#include "foundation/RException.h"
#include "platform/RDisk.h"
#include "platform/RSystemThread.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"

// A temporary folder for one test. While this object exists, the folders of the system, such as that for user
// data, are inside it.
class TestDisk {
public:
    TestDisk() {
        RDisk::UseForTests();
        const RString name =
            RString::FromWideText(u"Varnelle t\u00e9st ") + RString::FromUnsigned(std::random_device()());
        folder = RFile::CombinePath(RFile::GetSystemPath(RFile::Temp), name);
        RFile::CreatePath(folder);
        GetFull(INT64_MAX);
    }
    ~TestDisk() {
        RDisk::UseForTests();
        const auto remove = [this] { RFile::WalkPath(folder, RFile::DeleteEntry); };
        // Threads for which nobody waits may still use files in the folder.
        for (int32_t waited = 0; RFile::Exists(folder) && waited < 5000; ++waited) {
            if (waited > 0) RSleep(1);
            RGuard("TestDisk", remove);
        }
        if (RFile::Exists(folder)) remove();
    }
    TestDisk(const TestDisk&) = delete;
    TestDisk& operator=(const TestDisk&) = delete;

    // Makes writing fail after this many bytes, as on a full disk.
    void GetFull(int64_t freeBytes) const { RDisk::UseForTests(folder.ToWide(), freeBytes); }

    // Makes the system unable to tell whether this file exists, as in a network that does not answer.
    static void Hide(const RString& path) { RDisk::HideInTests(path.ToWide()); }

    RString operator/(const RString& name) const { return RFile::CombinePath(folder, name); }

    RString folder;
};

// Writes a file, and creates the folders above it.
inline void MakeFile(const RString& path, std::string_view bytes) {
    RFile::CreatePath(RFile::GetDirectory(path));
    RStdFileStream file(path, RFileMode::Create);
    file.Write(bytes.data(), static_cast<int32_t>(bytes.size()));
    file.Close();
}

inline std::string Contents(const RString& path) {
    RStdFileStream file(path, RFileMode::Read);
    std::string bytes(static_cast<size_t>(file.GetSize()), 0);
    file.ReadExactly(bytes.data(), static_cast<int32_t>(bytes.size()));
    return bytes;
}
