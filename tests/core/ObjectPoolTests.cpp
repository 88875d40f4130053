#include "core/ObjectPool.h"

#include <gtest/gtest.h>

namespace {

TEST(ObjectPoolTest, HandsOutWhatWasReleasedLastAndNothingTwice) {
    using Lists = SrpEngine::ListPool<int>;
    auto first = Lists::Get(), second = Lists::Get();
    first->assign(3, 7);
    const auto* lastReleased = first.get();
    Lists::Release(std::move(second));
    Lists::Release(std::move(first));
    Lists::Release(std::move(first)); // only logged
    const auto again = Lists::Get(), other = Lists::Get(), made = Lists::Get();
    EXPECT_EQ(again.get(), lastReleased);
    EXPECT_TRUE(again->empty() && other && made);
    EXPECT_NE(other.get(), lastReleased);
}

} // namespace
