#pragma once

#include "gallery/Pages.h"
#include "gui/controls/ControlTest.h"
#include "gui/dialogs/RDiskTask.h"
#include "streams/TestDisk.h"

// Tests the pages of the gallery. The user closes every question, whatever he has clicked.
class GalleryTest : public ControlTest {
protected:
    GalleryTest() {
        DismissQuestions(user);
        RDiskTask::UseForTests(60'000);  // waits for the disk, so that no page changes later
    }
    ~GalleryTest() override { RDiskTask::UseForTests({}); }

    const TestDisk disk;
    RWindow owner{nullptr, "owner", "Owner"};
};
