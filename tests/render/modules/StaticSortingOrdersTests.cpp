/*
 * Checks the sorting orders that renderers get from the state of their materials as soon as they
 * are added, how their own orders return, and what happens once the range is used up. The fixture
 * turns the orders on, gives each cube order 3 and remembers it, so that its destructor can take
 * the cubes out of the singleton, which outlives the test.
 */
#include "engine/graphics/Shader.h"
#include "render/modules/ModuleTest.h"
#include "render/modules/StaticSortingOrders.h"

namespace SrpEngine::Modules {

struct StaticSortingOrdersTest : ModuleTest {
    StaticSortingOrders& orders = StaticSortingOrders::Instance();
    SortSettting& setting = asset->optimizeSetting->sortSettting;
    std::vector<Ref<Renderer>> things;

    StaticSortingOrdersTest() { setting.useStaticSortingOrder = true; }
    ~StaticSortingOrdersTest() override { orders.RemoveRenderers(things); }

    Renderer& Make(std::vector<std::string> keywords, int queue = 2000) {
        Renderer& thing = *MakeThing(PrimitiveType::Cube, {0, 0, 5}).GetComponent<Renderer>();
        thing.GetSharedMaterial()->SetShaderKeywords(keywords);
        thing.GetSharedMaterial()->SetRenderQueue(queue);
        thing.sortingOrder = 3;
        orders.AddRenderer(thing);
        things.push_back(&thing);
        return thing;
    }
    void Use(bool isOn) {
        setting.useStaticSortingOrder = isOn;
        // Setting the value is not enough: the flag announces the change, and the step after it
        // switches the orders.
        setting.isDirty = true;
        After(1);
    }
};

TEST_F(StaticSortingOrdersTest, EqualStatesShareAnOrder) {
    // The sequence of the keywords makes no difference to the state. Glass, at queue 2501, keeps
    // its 3 as a renderer, though its material by itself still gets the order of b.
    const Renderer &a = Make({"ENABLE_RIM", "ENABLE_ALPHA_TEST"}), &b = Make({}), &c = Make({"ENABLE_ALPHA_TEST", "ENABLE_RIM"}),
                   &glass = Make({}, 2501);
    EXPECT_EQ(a.sortingOrder, c.sortingOrder);
    EXPECT_NE(a.sortingOrder, b.sortingOrder);
    EXPECT_TRUE(a.sortingOrder >= -32767 && a.sortingOrder < -32001);
    EXPECT_EQ(glass.sortingOrder, 3);
    EXPECT_EQ(orders.AddMaterial(*glass.GetSharedMaterial()), b.sortingOrder);
}

TEST_F(StaticSortingOrdersTest, TheirOwnOrdersComeBack) {
    Renderer& a = Make({});
    const int order = a.sortingOrder;
    Use(false);
    EXPECT_EQ(a.sortingOrder, 3);
    const Renderer& late = Make({});
    Use(true);
    EXPECT_EQ(a.sortingOrder, order);
    EXPECT_EQ(late.sortingOrder, 3) << "it came while the orders were off";
    orders.RemoveRenderer(a);
    EXPECT_EQ(a.sortingOrder, 3);
}

TEST_F(StaticSortingOrdersTest, OrdersBeginAnewWhenAllAreTaken) {
    const Ref<Material> material = New<Material>(*Shader::Find("VukStandard"));
    std::vector<int> given;
    // From -32767 to -32002 there are 766 orders, so entry 766 gets the first one again, and 1600
    // rounds use up the range twice. The one material is removed in each round so that its new
    // keyword is looked at afresh.
    for (int i = 0; i < 1600; ++i) {
        material->SetShaderKeywords({"K" + std::to_string(i)});
        orders.RemoveMaterial(material.Get());
        given.push_back(orders.AddMaterial(*material));
    }
    EXPECT_EQ(std::ranges::max(given), -32002);
    EXPECT_EQ(std::ranges::min(given), -32767);
    EXPECT_EQ(given[0], given[766]);
}

} // namespace SrpEngine::Modules
