#include "gui/editors/waveforms/RLoadSound.h"

#include "gui/editors/waveforms/SaveTone.h"
#include "gui/forms/FormTest.h"

namespace {

class RLoadSoundTests : public FormTest {
protected:
    // Loads a file, and returns how many frames the callback has received.
    int32_t Load(const RString& path) {
        int32_t length = 0;
        RLoadSoundFile(window, path,
                       [&](RAudioSample& sound, const RString&) { length = sound.GetLength(); });
        return length;
    }
    // Waits for the message that opens when the file has been read.
    void ReadMessageLater() {
        user.Later([this] {
            const RControl* const info = Find(*RWindow::GetAll().back(), "Info");
            if (!info) {
                RSleep(1);
                return ReadMessageLater();
            }
            message = *static_cast<const RControlContent*>(info)->GetContent()->text;
            user.Key(RKey::Escape);
        });
    }

    RString message;
};

}  // namespace

TEST_F(RLoadSoundTests, OnlyValidFilesAreHandedOver) {
    window.ShowWindow();
    SaveTone(disk / "tone.wav", 440);
    EXPECT_EQ(Load(disk / "tone.wav"), 22050);

    for (const char* const content : {"", "RIFF", "This is no sound, whatever its name says."}) {
        const RString path = disk / "damaged.wav";
        RFile::Save(path, [&](RStream& stream) { stream.Write(content, strlen(content)); });
        message = {};
        ReadMessageLater();
        EXPECT_EQ(Load(path), 0) << content;
        EXPECT_FALSE(message.IsEmpty()) << content;
    }
    message = {};
    ReadMessageLater();
    EXPECT_EQ(Load(disk / "missing.wav"), 0);
    EXPECT_FALSE(message.IsEmpty());
}

TEST_F(RLoadSoundTests, AFileIsDroppedIfItsWindowIsDeletedMeanwhile) {
    auto owner = std::make_unique<RWindow>(nullptr, RString("owner"), RString("Owner"));
    owner->ShowWindow();
    SaveTone(disk / "tone.wav", 440);
    user.Later([&] { owner.reset(); });
    // A quick disk may read the file before the user closes the window.
    for (int32_t round = 0; owner && round < 100; ++round)
        RLoadSoundFile(*owner, disk / "tone.wav",
                       [&](RAudioSample&, const RString&) { EXPECT_TRUE(owner); });
    EXPECT_FALSE(owner);
}
