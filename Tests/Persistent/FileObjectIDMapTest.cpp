/*
 * Checks the map between an object's place in a file, given as file index and local ID, and its
 * instance ID. New IDs are even and ascend, and a known key keeps its ID until it is removed.
 * Objects of a level can instead get IDs from a block reserved in advance.
 */
#include "Runtime/Serialize/Persistent/FileObjectIDMap.h"
#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(FileObjectIDMap, EachObjectHasOneID) {
    FileObjectIDMap map;
    EXPECT_EQ(map.FileAndLocalToInstanceID({3, 5}), 2);
    EXPECT_EQ(map.FileAndLocalToInstanceID({3, 1}), 4);
    EXPECT_EQ(map.FileAndLocalToInstanceID({0, 5}), 6);
    EXPECT_EQ(map.FileAndLocalToInstanceID({3, 5}), 2);
    // A negative file index gets no ID, and the number isn't used up.
    EXPECT_EQ(map.FileAndLocalToInstanceID({-1, 5}), 0);
    map.SkipTo(10000);
    EXPECT_EQ(map.FileAndLocalToInstanceID({3, 2}), 10002);
    FileObjectKey key;
    EXPECT_TRUE(map.InstanceIDToFileAndLocal(10002, key));
    EXPECT_EQ(key, (FileObjectKey{3, 2}));
    EXPECT_THAT(map.GetInstanceIDs(3), ElementsAre(4, 10002, 2)); // by local ID
    map.RemoveInstanceID(4);
    // Removing an ID that is already gone does nothing.
    map.RemoveInstanceID(4);
    EXPECT_FALSE(map.InstanceIDToFileAndLocal(4, key));
    map.RemoveFile(3);
    EXPECT_TRUE(map.GetInstanceIDs(3).empty());
    EXPECT_TRUE(map.InstanceIDToFileAndLocal(6, key));
    EXPECT_EQ(map.FileAndLocalToInstanceID({3, 5}), 10004); // a new ID, never the old one
}

TEST(FileObjectIDMap, ObjectsOfALevelGetABlockOfIDs) {
    FileObjectIDMap map;
    map.SkipTo(10000);
    ASSERT_TRUE(map.ReserveBlock(7, 5));
    FileObjectKey key;
    // Within the block the ID follows from the local ID: 10002 + 2 * 3 = 10008. The last, for
    // local ID 5, is 10012, so other files go on at 10014.
    EXPECT_EQ(map.FileAndLocalToInstanceID({7, 3}), 10008);
    EXPECT_TRUE(map.InstanceIDToFileAndLocal(10008, key));
    EXPECT_EQ(key, (FileObjectKey{7, 3}));
    EXPECT_EQ(map.FileAndLocalToInstanceID({7, 5}), 10012);
    EXPECT_EQ(map.FileAndLocalToInstanceID({6, 1}), 10014);
    for (int outside : {6, -1, INT32_MAX}) EXPECT_EQ(map.FileAndLocalToInstanceID({7, outside}), 0);
    EXPECT_EQ(map.CancelBlock(), 3);
    EXPECT_FALSE(map.InstanceIDToFileAndLocal(10008, key));
    // The refused block uses up no IDs, so the next object simply gets 10016.
    EXPECT_FALSE(map.ReserveBlock(7, INT32_MAX));
    EXPECT_EQ(map.FileAndLocalToInstanceID({7, 3}), 10016);
}
