/*
 * Checks how frames rewrite the sorting orders of distant renderers, and how further shader tags
 * let more passes be drawn. Each test changes shared settings or a singleton, lets After(1) pass
 * and then reads a renderer's order or a pixel. The sorting tests give each renderer order 5, so a
 * negative order shows that the module replaced it, and a 5 that it left it alone or gave it back.
 */
#include "engine/graphics/Shader.h"
#include "render/modules/DynamicSortingOrders.h"
#include "render/modules/ExtraShaderTag.h"
#include "render/modules/ModuleTest.h"

namespace SrpEngine::Modules {

struct DynamicSortingTest : ModuleTest {
    using enum DynamicSortingOptimizeItem::SortingAssetType;
    DynamicSortingOrders& orders = DynamicSortingOrders::Instance();

    Renderer& Make(float z, const std::string& material, DynamicSortingOptimizeItem::SortingAssetType type = Scene) {
        SceneObject& thing = MakeThing(PrimitiveType::Cube, {0, 0, z});
        MaterialOf(thing).SetName(material);
        Renderer& renderer = *thing.GetComponent<Renderer>();
        // The order has to be set before AddRenderer, so that 5 is what comes back later.
        renderer.sortingOrder = 5;
        orders.AddRenderer(&renderer, type);
        return renderer;
    }
};

TEST_F(DynamicSortingTest, FarThingsOfOneMaterialShareTheirOrder) {
    DynamicSortingOrderSetting& setting = asset->modulesSetting->dynamicSortingOrderSetting;
    setting.useDynaimcSortingOrder = true;
    // 49 stays short of the limit and 50 itself counts as far. The hero is at 60 but is a Role,
    // which has no entry here.
    setting.sortOptimizes = {{Scene, 50}};
    const Renderer &near = Make(49, "leaf"), &far = Make(50, "leaf"), &other = Make(60, "leaf"), &glass = Make(60, "glass"),
                   &hero = Make(60, "leaf", Role);
    After(1);
    EXPECT_EQ(near.sortingOrder, 5);
    EXPECT_EQ(hero.sortingOrder, 5);
    EXPECT_LT(far.sortingOrder, 0);
    EXPECT_EQ(far.sortingOrder, other.sortingOrder);
    EXPECT_NE(far.sortingOrder, glass.sortingOrder);
    orders.RemoveRenderer(&other, true);
    After(1);
    EXPECT_EQ(other.sortingOrder, 5);
    setting.useDynaimcSortingOrder = false;
    asset->modulesSetting->MarkDirty();
    After(1);
    EXPECT_EQ(far.sortingOrder, 5);
}

TEST_F(DynamicSortingTest, AFrameLooksAtSomeOfThem) {
    DynamicSortingOrderSetting& setting = asset->modulesSetting->dynamicSortingOrderSetting;
    setting.useDynaimcSortingOrder = true;
    setting.sortOptimizes = {{Scene, 10}};
    std::vector<const Renderer*> things;
    while (things.size() < 120) things.push_back(&Make(20, "leaf"));
    // Each step handles 51 of the 120: 51, then 102, and the last 18 in the third.
    for (const int changed : {51, 102, 120}) {
        After(1);
        EXPECT_EQ(std::ranges::count_if(things, [](const Renderer* thing) { return thing->sortingOrder < 0; }), changed);
    }
}

TEST_F(ModuleTest, FurtherTagsAreDrawn) {
    static constexpr const char* text =
        "@shader Test/Glow\n@queue 3000\n@pass Glow\n@vertex\nvoid main() { gl_Position = vec4(Position.xy, 0.0, 1.0); }\n"
        "@fragment\nout vec4 color;\nvoid main() { color = vec4(1.0, 0.0, 0.0, 1.0); }\n";
    SceneObject& thing = MakeThing(PrimitiveType::Cube, {0, 0, 5});
    thing.GetComponent<Renderer>()->SetSharedMaterial(New<Material>(*New<Shader>(text)).Get());
    const auto isDrawn = [&] {
        After(1);
        return ScreenPixel(32, 32).r == 255;
    };
    ExtraShaderTag& tags = ExtraShaderTag::Instance();
    EXPECT_FALSE(isDrawn());
    tags.AddUIShaderTag("Glow");
    EXPECT_FALSE(isDrawn());
    const int session = tags.Session();
    // A tag is held once and not counted: two adds raise the session by one, and one removal
    // undoes both.
    tags.AddShaderTag("Glow");
    tags.AddShaderTag("Glow");
    EXPECT_EQ(tags.Session(), session + 1);
    EXPECT_TRUE(isDrawn());
    tags.RemoveShaderTag("Glow");
    EXPECT_FALSE(isDrawn());
    // The UI tag added above has had no effect until now, as it needs a camera tagged like this.
    camera.sceneObject->tag = "UICamera";
    EXPECT_TRUE(isDrawn());
}

} // namespace SrpEngine::Modules
