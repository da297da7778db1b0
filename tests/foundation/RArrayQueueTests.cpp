#include "foundation/RArrayQueue.h"

#include <gtest/gtest.h>

#include <deque>
#include <numeric>
#include <vector>

TEST(RArrayQueue, IsFirstInFirstOut) {
    RArrayQueue<float> queue;
    std::deque<float> expected(2'048, 0.0f);
    std::vector<float> block(4'096);
    queue.Push(block.data(), 2'048);
    float next = 1;
    for (int turn = 0; turn < 10'000; ++turn) {
        const int32_t count = turn * 37 % 512;  // 0 to 511 items, pushed and then popped
        std::iota(block.begin(), block.end(), next);
        next += static_cast<float>(count);
        queue.Push(block.data(), count);
        expected.insert(expected.end(), block.begin(), block.begin() + count);
        queue.Pop(block.data(), count);
        for (int32_t i = 0; i < count; ++i, expected.pop_front())
            ASSERT_EQ(block[static_cast<size_t>(i)], expected.front());
    }
    ASSERT_EQ(queue.Count(), 2'048);
    EXPECT_THROW(queue.Pop(block.data(), 2'049), RException);
    queue.Skip(2'047);
    EXPECT_EQ(queue.Pop(), expected.back());
    EXPECT_TRUE(queue.IsEmpty());
}
