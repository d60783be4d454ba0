/*
 * Stress-tests a list whose members may leave, rejoin or be destroyed while it is being walked,
 * also from nested walks and with walks ended by an exception. A visitor picks one such change at
 * random for each member it meets. The seed is fixed, so a failure can be repeated.
 */
#include "Runtime/Core/MemberList.h"
#include <gtest/gtest.h>
#include <memory>
#include <random>
#include <vector>

struct Item {
    int id;
    // The node points back to its item, so items are held by unique_ptr and stay in place when the
    // vector grows.
    MemberList<Item>::Node node{this};
    explicit Item(int i) : id(i) {}
};

TEST(MemberListTest, RandomChangesDuringNestedWalks) {
    std::mt19937 random(1);
    for (int round = 0; round < 3000; ++round) {
        MemberList<Item> list;
        std::vector<std::unique_ptr<Item>> items;
        for (int i = 0; i < 6; ++i) {
            items.push_back(std::make_unique<Item>(i));
            list.Add(items.back()->node);
        }
        std::vector<int> seen;
        int depth = 0;
        std::function<void(Item&)> visit = [&](Item& item) {
            if (depth == 1) seen.push_back(item.id);
            // Copied first, because the switch may destroy the visited item itself.
            int id = item.id;
            size_t other = random() % items.size();
            switch (random() % 6) {
            case 0: items[other].reset(); break;
            case 1:
                if (items[other]) items[other]->node.Leave();
                break;
            case 2:
                items.push_back(std::make_unique<Item>(int(items.size())));
                list.Add(items.back()->node);
                break;
            case 3:
                if (items[other]) list.Add(items[other]->node);
                break;
            case 4:
                if (depth < 3) {
                    ++depth;
                    list.ForEach(visit);
                    --depth;
                }
                break;
            case 5:
                if (id == 3) throw 1;
                break;
            }
        };
        ++depth;
        try {
            list.ForEach(visit);
        } catch (int) { depth = 1; }
        // Members that join during a walk are not visited by it, so the outer walk meets at most
        // the six first items, in ascending order.
        for (size_t i = 1; i < seen.size(); ++i) EXPECT_LT(seen[i - 1], seen[i]);
        EXPECT_LE(seen.size(), 6u);
        size_t inList = 0, counted = 0;
        for (auto& item : items)
            if (item && item->node.IsInList()) ++inList;
        list.ForEach([&](Item&) { ++counted; });
        EXPECT_EQ(inList, counted);
        items.clear();
    }
}
