#pragma once

#include "gallery/Pages.h"
#include "gui/controls/ControlTest.h"
#include "gui/dialogs/RDiskTask.h"
#include "streams/TestDisk.h"

// With a user who leaves no question unanswered, whatever he has clicked on.
class GalleryTest : public ControlTest {
protected:
    GalleryTest() {
        DismissQuestions(user);
        RDiskTask::UseForTests(60'000);  // no page changes later, when the disk has answered
    }
    ~GalleryTest() override { RDiskTask::UseForTests({}); }

    const TestDisk disk;
    RWindow owner{nullptr, "owner", "Owner"};
};
