#include "base/core/small_hash_table.h"

#include <gtest/gtest.h>

TEST(SmallHashTable, FindsKeysThatShareASlot) {
    YSmallHashTable<uint32_t> table;
    for (uint32_t key = 7; key < 64; key += 8) EXPECT_TRUE(table.Insert(key, key + 1));
    EXPECT_FALSE(table.Insert(1, 2));
    table.Remove(15);
    EXPECT_EQ(table.Find(15), nullptr);
    EXPECT_EQ(*table.Find(63), 64u);
    EXPECT_TRUE(table.Insert(1, 2));
}
