#include "gui/RKeyboardShortcut.h"

#include <gtest/gtest.h>

#include <string>

TEST(RKeyboardShortcut, ReactsOnlyToItsKeyAndModifiers) {
    struct Window : REventTarget {
    } window;
    const struct {
        RKeyboardShortcut shortcut;
        ROnKeyboardShortcutParams key;
        bool wanted;
    } cases[] = {
        {{.keyCode = 65, .modifiers = 8}, {{}, 65, 13}, true},  // the lowest three bits are mouse buttons
        {{.keyCode = 65, .modifiers = 8}, {{}, 65, 24}, false},
        {{.keyCode = 65, .modifiers = 8}, {{}, 66, 8}, false},
        {{.keyCode = 65, .modifiers = 8}, {{}, 65, 8, 0, 0, true}, false},
        {{.keyCode = 65, .modifiers = 8, .allowsOthers = true}, {{}, 65, 24}, true},
        {{.keyCode = 65, .modifiers = 9}, {{}, 65, 9}, false},
    };
    for (const auto& [shortcut, key, wanted] : cases) {
        ROnKeyboardShortcut shortcuts;
        std::string called;
        const auto add = [&](const char* name, RKeyboardShortcut with) {
            with.value = 7;
            shortcuts.Connect(
                &window,
                [&called, name](Window&, const ROnKeyboardShortcutParams& params) {
                    called += name + std::to_string(params.shortcutValue);
                },
                with);
        };
        add("other", {.keyCode = 1});
        add("this", shortcut);
        EXPECT_EQ(shortcuts.HasHandlerFor(key), wanted) << int{key.modifiers};
        EXPECT_EQ(shortcuts.Post(key), wanted);
        REventProcessor::GetGlobal().ProcessEvents();
        EXPECT_EQ(called, wanted ? "this7" : "");
    }
}
