#include "sample/Play.h"

#include "core/host/GameRoot.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

#include <gtest/gtest.h>

using Client::GameRoot;
using Engine::SceneObject;

TEST(Sample, ThingsGetTheEffectsThatTheyName) {
    Play play;
    ASSERT_TRUE(play.Until(&Play::IsFieldThere));
    play.Run(R"(
        thing = Engine.SceneObject.New "Thing"
        thing:AddComponent(typeof(Game.SceneObjectAttach)).Asset = AssetID.New("effects", "straw.prefab"))");
    const auto hasEffect = [] { return SceneObject::Find("Thing/straw(Clone)") != nullptr; };
    EXPECT_TRUE(play.Until(hasEffect));
    const std::vector<int> resources = GameRoot::Instance()->GetAllResources();
    EXPECT_TRUE(std::ranges::any_of(resources, [](int id) {
        const std::string place = GameRoot::Instance()->GetResTraceBack(id);
        return place.starts_with("effects straw.prefab") && place.find("game/effects.lua") != place.npos;
    }));
    play.Run("thing:SetActive(false) thing:SetActive(true) thing:SetActive(false)");
    play.Frames(5);
    play.Run("thing:SetActive(true)");
    EXPECT_FALSE(hasEffect());
    EXPECT_TRUE(play.Until(hasEffect));
    EXPECT_EQ(SceneObject::Find("Thing")->transform->GetChildCount(), 1);
    EXPECT_EQ(GameRoot::Instance()->GetAssetBundleLeak(), std::vector<std::string>());
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}
