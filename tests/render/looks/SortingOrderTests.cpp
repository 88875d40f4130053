/*
 * Checks two ways to set the sortingOrder of renderers: GPUInstancingOrderGroup shifts it by an
 * amount that belongs to the object's name, and SortingOrderOverrider sets one number for a whole
 * branch of the scene. The names are kept in static state, so the fixture's destructor calls
 * OnGameStop to let each test number them from the start.
 */
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/SceneManager.h"
#include "render/looks/GPUInstancingOrderGroup.h"
#include "render/looks/SortingOrderOverrider.h"

#include <gtest/gtest.h>

using namespace Engine;
using Client::GPUInstancingOrderGroup;
using Kestrom::SortingOrderOverrider;

namespace {

struct SortingOrderTest : testing::Test {
    ~SortingOrderTest() override {
        GPUInstancingOrderGroup::OnGameStop();
        SceneManager::UnloadAll();
        Objects::Sweep();
    }

    // Where a thing goes that stood at 10.
    static int OrderOf(const std::string& name) {
        const Ref<SceneObject> thing = SceneObject::Make(name);
        auto* renderer = thing->AddComponent<MeshRenderer>();
        renderer->sortingOrder = 10;
        // The empty entry in front must be passed over without keeping the renderer behind it from
        // its order.
        GPUInstancingOrderGroup::RefreshRenderOrder(*thing, std::array{static_cast<MeshRenderer*>(nullptr), renderer});
        return renderer->sortingOrder;
    }
};

TEST_F(SortingOrderTest, EachNameHasItsOrder) {
    EXPECT_EQ(OrderOf("tree"), 10);
    // Names are numbered as they first appear, 3 apart: tree 0, fence 3, well 6. A known name
    // keeps its number.
    EXPECT_EQ(OrderOf("fence"), 13);
    EXPECT_EQ(OrderOf("tree"), 10);
    EXPECT_EQ(OrderOf("well"), 16);
    // Three names and these 9996 make 9999, so "last" gets 9999 * 3 = 29997. The one after it
    // would reach 30000 and goes to -30000 instead.
    for (int i = 3; i < 9999; ++i) GPUInstancingOrderGroup::RefreshRenderOrder(*SceneObject::Make(std::to_string(i)), {});
    EXPECT_EQ(OrderOf("last"), 10 + 29997);
    EXPECT_EQ(OrderOf("first again"), 10 - 30000);
    GPUInstancingOrderGroup::OnGameStop();
    EXPECT_EQ(OrderOf("well"), 10);
}

TEST_F(SortingOrderTest, OneOrderForAllBelow) {
    const Ref<SceneObject> screen = SceneObject::Make("Screen"), hidden = SceneObject::Make("Hidden");
    hidden->transform->SetParent(screen->transform);
    hidden->SetActive(false);
    auto *front = screen->AddComponent<MeshRenderer>(), *back = hidden->AddComponent<MeshRenderer>();
    back->sortingOrder = 5;
    auto& overrider = *screen->AddComponent<SortingOrderOverrider>();
    // Adding the component already applies its order of 0, even to the inactive child that had 5.
    EXPECT_EQ(back->sortingOrder, 0);
    overrider.SetSortingOrder(7);
    EXPECT_EQ(front->sortingOrder, 7);
    EXPECT_EQ(back->sortingOrder, 7);
    front->sortingOrder = 1;
    // The overrider may have met this renderer before; an update must cope with its being gone.
    DestroyNow(hidden.Get());
    overrider.UpdateSortingOrder();
    EXPECT_EQ(front->sortingOrder, 7);
}

} // namespace
