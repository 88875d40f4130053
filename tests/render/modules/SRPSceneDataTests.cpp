/*
 * Checks how a number is turned into a transform below a root: the bits from 26 up choose a group,
 * the rest a path of child indexes in it, and the result is the group's offset plus that place.
 */
#include "engine/scene/Transform.h"
#include "render/modules/SRPSceneData.h"
#include "support/pictures/GraphicsTest.h"

namespace SrpEngine::Modules {

struct SceneDataTest : GraphicsTest {};

TEST_F(SceneDataTest, KeysLeadToThings) {
    const Ref<SceneObject> root = New<SceneObject>("Root"), house = New<SceneObject>("House"), door = New<SceneObject>("Door");
    house->transform->SetParent(root->transform);
    door->transform->SetParent(house->transform);
    SRPSceneData data;
    data.transformGroups.resize(2);
    // The last three paths lead nowhere: the house has no second child, an empty path takes no
    // step, and -1 is no child.
    data.transformGroups[1] = {"Animations", 1, 300, {{{0}}, {{0, 0}}, {{0, 1}}, {}, {{-1}}}};
    constexpr int group = 1 << 26;
    Transform* found = nullptr;
    EXPECT_EQ(data.GetTransform(group, *root->transform, found), 300);
    EXPECT_EQ(found, house->transform);
    EXPECT_EQ(data.GetTransform(group + 1, *root->transform, found), 301);
    EXPECT_EQ(found, door->transform);
    // A failed search returns -1, clears found and complains once. Place 5 is just past the five
    // paths, and -1 keeps its sign when shifted, so its group is -1 too.
    for (const auto& [key, message] : std::initializer_list<std::pair<int, const char*>>{
             {group + 2, "[SRPSceneData] 没有找到Transform 67108866"},
             {group + 3, "[SRPSceneData] 没有找到Transform 67108867"},
             {group + 4, "[SRPSceneData] 没有找到Transform 67108868"},
             {group + 5, "[SRPSceneData] index超出范围 67108869 5 5"},
             {2 * group, "[SRPSceneData] rootIndex超出范围 134217728 2"},
             {-1, "[SRPSceneData] rootIndex超出范围 -1 -1"},
         }) {
        complaints.clear();
        EXPECT_EQ(data.GetTransform(key, *root->transform, found), -1);
        EXPECT_FALSE(found);
        ASSERT_EQ(complaints.size(), 1u);
        EXPECT_EQ(complaints[0], message);
    }
    complaints.clear();
    data.CleanUp();
    ASSERT_EQ(data.transformGroups.size(), 4u);
    EXPECT_EQ(data.transformGroups[3].rootName, "Waters");
    EXPECT_EQ(data.transformGroups[3].rootIndex, 3);
}

} // namespace SrpEngine::Modules
