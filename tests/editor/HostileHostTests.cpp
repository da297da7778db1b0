// A user and a host do random things with the whole product, also in menus and dialogs, and while these are
// waiting. Run with --gtest_shuffle, --gtest_random_seed and --gtest_repeat for other things each time.
#include <gtest/gtest.h>

#include <filesystem>
#include <mutex>
#include <random>

#include "Repeat.h"
#include "Vst2Host.h"
#include "Vst3Host.h"
#include "gui/controls/RWindow.h"
#include "gui/dialogs/RFileDialog.h"
#include "gui/system/RGUILock.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "hosts/vst2/VSTPluginMain.h"
#include "hosts/vst3/RPluginFactory.h"
#include "module/RConfiguration.h"
#include "module/RModule.h"
#include "module/RModuleReference.h"
#include "platform/RSystemThread.h"
#include "streams/RMemoryStream.h"
#include "streams/TestDisk.h"
#include "streams/xml/RXMLItem.h"

namespace {

class HostileHostTests : public testing::Test {
protected:
    struct Track {
        std::unique_ptr<PluginHost> host;
        bool isPlaying = false;
        bool isOpen = false;  // whether its editor is open
        int window = 0;
    };

    HostileHostTests() {
        RGetModule()->windows = std::make_shared<RWindows>(std::make_unique<ROffscreenWindowSystem>());
    }

    int Pick(int count) { return static_cast<int>(random() % static_cast<uint32_t>(count)); }
    bool Rarely(int odds) { return Pick(odds) == 0; }
    template <class List>
    auto& PickFrom(List& list) {
        return list[static_cast<size_t>(Pick(static_cast<int>(std::size(list))))];
    }
    static ROffscreenWindowSystem& User() {
        return static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    }

    RWindow* PickWindow() {
        std::vector<RWindow*> shown;
        for (RWindow* const window : RWindow::GetAll())
            if (window->IsOpen()) shown.push_back(window);
        if (shown.empty()) return nullptr;
        return Rarely(2) ? shown.back() : PickFrom(shown);
    }
    RControl* PickControl() {
        RControl* control = PickWindow();
        while (control && !control->GetChildren().empty() && !Rarely(8))
            control = PickFrom(control->GetChildren());
        return control;
    }

    void Use() {
        // File dialogs are closed at once, because they could delete files of the machine that runs the test.
        for (RWindow* const window : RWindow::GetAll())
            if (dynamic_cast<RFileDialog*>(window)) return window->CloseWindow();
        RControl* const control = PickControl();
        if (!control) return;
        if (!Rarely(4)) {
            const RSize size = control->GetSize();
            User().Move(control->GetScreenPosition() +
                        RPoint{Pick(std::max(size.width, 1)), Pick(std::max(size.height, 1))});
        }
        const uint8_t button = Rarely(4) ? RSystemEvent::RightButton : RSystemEvent::LeftButton;
        switch (Pick(12)) {
            case 0:
                User().Press(button);
                return User().Move(User().GetCursorScreenPosition() + RPoint{Pick(99) - 50, Pick(99) - 50});
            case 1:
                return User().Release(button);
            case 2:
                return User().Wheel(Pick(3) - 1);
            case 3:
            case 4: {
                const int32_t keys[] = {RKey::Tab, RKey::Enter, RKey::Escape, RKey::Down,   RKey::Left,
                                        RKey::F1,  RKey::End,   RKey::Space,  RKey::Delete, 'A',
                                        'C',       'V',         'X',          'Z',          'Y'};
                User().Hold(Rarely(3) ? RSystemEvent::Control : 0);
                return User().Key(PickFrom(keys));
            }
            case 5: {
                const char* const texts[] = {"-1e999", "nan",    "..\\x",       "<a&b>",
                                             "12 dB",  "\"/:*?", "99999999999", "0"};
                return User().Type(RString::FromCText(PickFrom(texts)));
            }
            case 6:
                return User().Advance(Pick(300));
            case 7:
                return User().Settle();
            default:
                return User().Click(User().GetCursorScreenPosition(), button);
        }
    }

    // Returns a song as from a stranger: some of its texts and numbers are random, and parts are duplicated
    // or missing.
    std::string MakeForeign(const std::string& state) {
        RMemoryStream stream;
        stream.AttachBuffer(state.data(), static_cast<int32_t>(state.size()));
        RXMLItem song;
        if (!song.LoadFromCompressedStream(stream)) return state;
        static const RString longText = RString::FromUTF8(std::string(20000, '<'));
        const RString texts[] = {"nan",       "1e999", "-2147483649", "4294967295", "",
                                 "..\\..\\x", "0",     "1",           longText};
        for (int changes = 1 + Pick(30); changes > 0; --changes) {
            RXMLItem* item = &song;
            while (!item->GetSubItems().empty() && !Rarely(6))
                item = PickFrom(item->GetSubItems()).get();
            RStringList names;
            for (const auto& attribute : item->GetAttributes())
                names.Append(attribute.name);
            if (Rarely(20) && item->GetParent())
                Rarely(2) ? item->Delete() : item->GetParent()->CopyFrom(RXMLItem(*item->GetParent()));
            else if (names.Count() > 0)
                item->SetAttribute(names[Pick(names.Count())], PickFrom(texts));
        }
        RMemoryStream foreign;
        song.SaveToCompressedStream(foreign);
        return *foreign.GetBuffer();
    }

    void Open(Track& track) {
        std::unique_ptr<PluginHost> host;
        if (Rarely(2))
            host = std::make_unique<Vst2Host>(&VSTPluginMain);
        else
            host = std::make_unique<Vst3Host>(GetPluginFactory());
        host->onSaveRequest = [this, &asked = *host] { PickFrom(states) = asked.SaveState(); };
        const std::lock_guard lock(soundLock);
        track.host = std::move(host);
    }
    void Close(Track& track) {
        std::unique_ptr<PluginHost> host;
        {
            const std::lock_guard lock(soundLock);
            track.isPlaying = track.isOpen = false;
            host = std::move(track.host);
        }
        if (!host) return;
        EXPECT_EQ(host->faults, std::vector<std::string>());
    }
    void SetPlaying(Track& track, bool isPlaying) {
        const std::lock_guard lock(soundLock);
        if (track.isPlaying) track.host->Stop();
        const double rates[] = {44100, 48000, 8000, 44100.5, 192000};
        if (isPlaying) track.host->Start(PickFrom(rates), 1 + Pick(512));
        track.isPlaying = isPlaying;
    }

    // Damages one of the user's files, like another program or a failing disk: deletes it, cuts it off or
    // fills it with zeros.
    void DamageFile() {
        const RStringList files = RFile::CollectFiles(disk.folder, {.recursive = true});
        if (files.empty()) return;
        const std::filesystem::path file(PickFrom(files).ToWide());
        std::error_code isHeld;
        if (Rarely(3))
            std::filesystem::remove(file, isHeld);
        else
            std::filesystem::resize_file(file, static_cast<uintmax_t>(Pick(200)), isHeld);
    }

    void Host() {
        Track& track = PickFrom(tracks);
        if (!track.host) return Open(track);
        PluginHost& host = *track.host;
        switch (Pick(13)) {
            case 0:
                return Rarely(3) ? Close(track) : void();
            case 1:
                track.isOpen = false;
                return host.CloseEditor();
            case 2:
            case 3:
            case 4:
                track.isOpen = true;
                return void(host.OpenEditor(&track.window));
            case 5:
                return void(PickFrom(states) = host.SaveState());
            case 6:
                return void(host.LoadState(Rarely(2) ? PickFrom(states) : MakeForeign(PickFrom(states))));
            case 7:
                return SetPlaying(track, !Rarely(3));
            case 8:
                return track.isOpen ? void(host.ResizeEditor({Pick(2000) - 10, Pick(1500) - 10})) : void();
            case 9:
                return track.isOpen
                           ? void(host.PressKey(static_cast<char16_t>('0' + Pick(40)), Pick(60), Rarely(2)))
                           : void();
            default: {
                const std::lock_guard lock(soundLock);
                return host.SetParameter(Pick(host.GetParameterCount()), Pick(100) / 99.0);
            }
        }
    }

    // Continues within everything that waits for the user. In the end, the host deletes all plug-ins there.
    void Act() {
        if (--actsLeft < 0) {
            for (Track& track : tracks)
                Close(track);
            return;
        }
        User().Later([this] { Act(); });
        if (Rarely(30)) DamageFile();
        Rarely(12) ? Host() : Use();
    }

    const TestDisk disk;
    const RModuleReference module;
    std::mt19937 random;
    int actsLeft = 0;
    std::mutex soundLock;  // hosts delete no plug-in during a block, and make changes between blocks
    Track tracks[2];
    std::string states[5];
};

TEST_F(HostileHostTests, NothingBreaks) {
    // The host loads these songs on another thread than the GUI thread.
    std::string songs[2];
    {
        Vst2Host host(&VSTPluginMain);
        for (std::string& song : songs) {
            song = host.SaveState();
            for (int32_t index = 0; index < host.GetParameterCount(); ++index)
                host.SetParameter(index, Pick(100) / 99.0);
        }
    }
    const std::jthread loading = Repeat([&](int32_t round) {
        {
            const std::lock_guard lock(soundLock);
            if (Track& track = tracks[round % 2]; track.host) track.host->LoadState(songs[round / 2 % 2]);
        }
        RSleep(20);
    });
    const std::jthread sound = Repeat([&](int32_t round) {
        for (Track& track : tracks) {
            const std::lock_guard lock(soundLock);
            if (!track.isPlaying) continue;
            std::vector<float> left(512, 0.3f), right(512, 0.3f);
            track.host->PlayMIDI(
                {0,
                 {static_cast<uint8_t>(0x80 + round % 4 * 16), static_cast<uint8_t>(round / 4 % 128), 99}});
            track.host->Process({left.data(), right.data()}, {left.data(), right.data()}, 1 + round % 512);
        }
        RSleep(1);
    });
    const int first = testing::UnitTest::GetInstance()->random_seed();
    for (int seed = first; seed < first + 2; ++seed) {
        random.seed(static_cast<uint32_t>(seed));
        RConfiguration::SetEditorMode(static_cast<REditorMode>(Pick(3)));
        Open(tracks[0]);
        tracks[0].isOpen = tracks[0].host->OpenEditor(&tracks[0].window);
        actsLeft = 250;
        User().Later([this] { Act(); });
        while (actsLeft >= 0) {
            const RGUILock lock;
            User().ProcessMessages();
        }
        EXPECT_TRUE(RWindow::GetAll().empty());
    }
}

}  // namespace
