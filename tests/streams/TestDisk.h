#pragma once

#include <random>

#include "platform/RDisk.h"
#include "streams/RFile.h"

// A folder of the test's own, which also holds the system's folders while it lives.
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
        RFile::WalkPath(folder, RFile::DeleteEntry);
    }
    TestDisk(const TestDisk&) = delete;
    TestDisk& operator=(const TestDisk&) = delete;

    // Writing fails after so many bytes.
    void GetFull(int64_t freeBytes) const { RDisk::UseForTests(folder.ToWide(), freeBytes); }

    RString operator/(const RString& name) const { return RFile::CombinePath(folder, name); }

    RString folder;
};
