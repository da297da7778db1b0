#pragma once

#include "gallery/Pages.h"
#include "gui/controls/ControlTest.h"
#include "streams/TestDisk.h"

// With a user who leaves no question unanswered, whatever he has clicked on.
class GalleryTest : public ControlTest {
protected:
    GalleryTest() { DismissQuestions(user); }

    const TestDisk disk;
    RWindow owner{nullptr, "owner", "Owner"};
};
