#include <gtest/gtest.h>

#include <atomic>
#include <deque>
#include <thread>

#include "adapter/RRequestThread.h"

// In a song, one program change may reach all plug-ins at once.
TEST(RRequestThread, ServesManyRequestsAtOnce) {
    struct Plugin {
        std::atomic<int32_t> done = 0;
        RRequestThread requests{[this] { ++done; }};
    };
    std::deque<Plugin> plugins(40);
    plugins.front().requests.Wake();  // before the thread exists
    for (Plugin& plugin : plugins)
        plugin.requests.Start();
    plugins.pop_back();  // ends without any request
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
