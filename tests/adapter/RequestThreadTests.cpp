#include <gtest/gtest.h>

#include <atomic>
#include <deque>
#include <thread>

#include "adapter/RRequestThread.h"

// As in a song where one program change reaches all plug-ins.
TEST(RRequestThread, DoesWhatManyAskForAtOnce) {
    struct Plugin {
        std::atomic<int32_t> done = 0;
        RRequestThread requests{[this] { ++done; }};
    };
    std::deque<Plugin> plugins(40);
    plugins.front().requests.Wake();  // before there is a thread
    for (Plugin& plugin : plugins)
        plugin.requests.Start();
    plugins.pop_back();  // without any request
    for (const int32_t round : {1, 2}) {
        for (Plugin& plugin : plugins)
            if (round > 1 || &plugin != &plugins.front()) plugin.requests.Wake();
        for (Plugin& plugin : plugins)
            while (plugin.done < round)
                std::this_thread::yield();
    }
    for (Plugin& plugin : plugins) {
        plugin.requests.Stop();
        plugin.requests.Wake();
        EXPECT_EQ(plugin.done, 2);
    }
}
