/*
 * Opens windows on the screens camera, puts figures and sparks into them and checks what that does
 * to their renderers: order, layer, materials and whether they are on. A thing placed in a window
 * takes on its looks, and must get its own back when it leaves, is hidden or is copied elsewhere.
 * Some changes are told by calls such as OnAddSceneobject and OnRemoveSceneObject, others have to
 * be noticed while frames run, so the number of frames before a check is part of what is tested.
 * Other tests compare pictures or pixels, or count allocations.
 */
#include "WindowTest.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "render/looks/MaterialMgr.h"
#include "support/pictures/Allocations.h"
#include "ui/effects/MaterialEffects.h"
#include "ui/effects/SoftMask.h"
#include "ui/windows/LimitSceneEffects.h"
#include "ui/windows/UI3DDisplay.h"
#include "ui/windows/UI3DModel.h"
#include "ui/windows/UIEffect.h"
#include "ui/windows/UIOverrideOrder.h"

using namespace Engine;

namespace Client {

struct FigureTest : WindowTest {
    Light& sun = MakeSun({0.3f, -0.5f, 1});

    // Two solid parts and a glowing one.
    static SceneObject& MakeFigure(const Vector3& position = {}) {
        SceneObject& figure = *SceneObject::Make("Figure");
        figure.transform->SetPosition(position);
        SceneObject &body = MakeThing(PrimitiveType::Capsule, position, {0.8f, 0.3f, 0.3f, 1}),
                    &head = MakeThing(PrimitiveType::Cube, position + Vector3{0, 1.2f, 0}, {0.9f, 0.8f, 0.6f, 1});
        head.transform->SetLocalScale({0.6f, 0.6f, 0.6f});
        // The parts stand in world positions and keep them when they change parents, as the figure
        // already stands at the same spot.
        for (SceneObject* part : {&body, &head}) part->transform->SetParent(figure.transform);
        return figure;
    }
    static void PutInto(SceneObject& figure, UI3DModel& element, float size = 25) {
        // Takes the element's space instead of keeping the world position, since place and scale
        // are set anew in units of the window. The element is told last, when the figure is
        // already its child.
        figure.transform->SetParent(element.transform, false);
        figure.transform->SetLocalPosition({0, 0, -40});
        figure.transform->SetLocalScale({size, size, size});
        element.OnAddSceneobject(&figure);
    }
    static Ref<Texture2D> MakeSoftPicture() { // fades towards the edges
        const Ref<Texture2D> texture = New<Texture2D>(32, 32, TextureFormat::RGBA32, false);
        std::vector<Color> pixels;
        for (int y = 0; y < 32; ++y)
            for (int x = 0; x < 32; ++x) {
                // The nearest edge decides: 0 on the border, 0.5 four pixels in and 1 from the
                // eighth on. It goes into the colour, while alpha stays 1.
                const float light = Maths::Clamp01(static_cast<float>(std::min({x, y, 31 - x, 31 - y})) / 8);
                pixels.push_back({light, light, light, 1});
            }
        texture->SetPixels(pixels);
        texture->Apply();
        return texture;
    }
    static SoftMask& MakeSoftMask(const Component& parent, const Rect& rect) {
        RectTransform& area = UiTest::MakeRect(parent, rect, "Soft");
        // The mask needs its material and picture when it starts, so it is switched on after them.
        area.sceneObject->SetActive(false);
        auto& mask = *area.sceneObject->AddComponent<SoftMask>();
        mask.sourceMaterial = New<Material>(*Shader::Find("Vuk/UIDefault"));
        mask.sourceMaterial->SetTexture("_ClipTex", MakeSoftPicture().Get());
        area.sceneObject->SetActive(true);
        return mask;
    }
};

TEST_F(FigureTest, MasksCutFiguresAndSparksAndWindowsFadeThem) {
    // White fog that ends at 10 units would show at once in the picture if it reached the window.
    RenderSettings::Active().fog = true; // of the scene, which is far away
    RenderSettings::Active().fogColor = Color::white;
    RenderSettings::Active().fogEndDistance = 10;
    Canvas& window = OpenWindow();
    UiTest::MakeImage(window, {0, 0, width, height}, {0.1f, 0.1f, 0.2f, 0.8f});

    // Three panels side by side, each cutting or fading in its own way: a hard-edged list, a soft
    // mask and a group at half alpha.
    RectTransform& list = UiTest::MakeRect(window, {10, 40, 60, 80}, "List");
    list.sceneObject->AddComponent<UI::RectMask2D>();
    UiTest::MakeImage(list, {0, 0, 60, 80}, {0.3f, 0.4f, 0.3f, 1});
    auto& element = UiTest::Make<UI3DModel>(list, {0, 0, 60, 60});
    element.SetIsSupportClip(true);
    PutInto(MakeFigure(), element, 35);
    RectTransform& place = UiTest::MakeRect(list, {0, 40, 60, 40}, "Place");
    MakeSparks(place);
    place.sceneObject->AddComponent<UIEffect>();

    SoftMask& soft = MakeSoftMask(window, {90, 40, 60, 80});
    UiTest::MakeImage(soft, {0, 0, 60, 80}, {0.3f, 0.4f, 0.6f, 1});
    soft.sceneObject->AddComponent<SoftMaskable>();
    RectTransform& second = UiTest::MakeRect(soft, {0, 20, 60, 40}, "Place");
    MakeSparks(second);
    second.sceneObject->AddComponent<UIEffect>();

    RectTransform& faded = UiTest::MakeRect(window, {170, 40, 60, 80}, "Faded");
    faded.sceneObject->AddComponent<CanvasGroup>()->alpha = 0.5f;
    UiTest::MakeImage(faded, {0, 0, 60, 80}, {0.6f, 0.3f, 0.3f, 1});
    RectTransform& third = UiTest::MakeRect(faded, {0, 20, 60, 40}, "Place");
    MakeSparks(third);
    third.sceneObject->AddComponent<UIEffect>();

    // Comes after the figures, so it lies over them.
    auto& banner = UiTest::MakeImage(window, {0, 50, width, 8}, {0.9f, 0.9f, 0.3f, 1});
    banner.sceneObject->layer = GameLayers::UI;
    banner.sceneObject->AddComponent<Canvas>();
    banner.sceneObject->AddComponent<UIOverrideOrder>();
    // Forty frames are 0.8 seconds, in which sparks of speed 40 fly up to 32 units, past the 30
    // from the middle of a panel to its side. So there is something to cut.
    Frames(40);
    ExpectPicture("Windows");
}

TEST_F(FigureTest, AFigureLooksInTheFieldAsBeforeItsWindows) {
    SceneObject& figure = MakeFigure({0, 0, 2});
    std::vector<Renderer*> parts = figure.GetComponentsInChildren<Renderer>();
    // The parts start out different, one with its own order and layer, the other with a cloned
    // material, to show that each gets back what it had and not some default.
    parts[1]->sortingOrder = 5;
    parts[1]->sceneObject->layer = GameLayers::NpcModel;
    MaterialMgr::Instance().GetClonedMaterials(parts[0]);
    const auto looks = [&] {
        std::string text;
        for (Renderer* part : parts)
            text += Format("{0} {1} {2} {3}, ", part->sortingOrder, part->GetLayer(), part->GetSharedMaterial()->GetRenderQueue(),
                           part->GetSharedMaterial()->IsKeywordEnabled("ENABLE_POST_EFFECT"));
        return text;
    };
    const std::string before = looks();
    Canvas &one = OpenWindow(100), &other = OpenWindow(160);
    auto &first = UiTest::Make<UI3DModel>(one, {0, 0, 60, 60}), &second = UiTest::Make<UI3DModel>(other, {0, 0, 60, 60});
    PutInto(figure, first);
    first.SetIsGrey(true);
    Frames(2);
    // Authored orders 0 and 5 become 101 and 102: they are packed in sequence above the window's
    // 100, not added to it.
    EXPECT_EQ(looks(), "101 19 3000 True, 102 19 3000 True, ");
    PutInto(figure, second);
    Frames(10);
    // The grey belonged to the first element and stays behind.
    EXPECT_EQ(looks(), "161 19 3000 False, 162 19 3000 False, ");
    first.OnRemoveSceneObject(&figure); // too late: it has another one by now
    EXPECT_EQ(parts[0]->sortingOrder, 161);
    figure.transform->SetParent(nullptr);
    Frames(10); // nobody has told the window
    EXPECT_EQ(looks(), before);
    PutInto(figure, first);
    // No frame runs between closing and the check, so hiding a window has to give the looks back
    // at once.
    one.sceneObject->SetActive(false);
    EXPECT_EQ(looks(), before);

    first.SetOverrideLayer(GameLayers::UIScene); // while nobody sees it
    one.sceneObject->SetActive(true);
    EXPECT_EQ(parts[0]->GetLayer(), GameLayers::UIScene);
    first.OnRemoveSceneObject(&figure);
    EXPECT_EQ(looks(), before);

    PutInto(figure, first);
    other.sceneObject->SetActive(false);
    PutInto(figure, second); // which takes it once it opens
    Frames(10);
    figure.transform->SetParent(nullptr);
    // Neither the element it was taken from nor the one in the closed window may leave a trace on
    // it.
    EXPECT_EQ(looks(), before);
}

TEST_F(FigureTest, ACopyOfAFigureStaysWhenItsSourceLeaves) {
    Canvas& window = OpenWindow();
    auto &first = UiTest::Make<UI3DModel>(window, {0, 0, 60, 60}), &second = UiTest::Make<UI3DModel>(window, {60, 0, 60, 60});
    SceneObject& figure = MakeFigure();
    PutInto(figure, first);
    // Copied while it wears the window's materials. Giving those up when the source leaves and is
    // destroyed must not take them from the copy, so 3000 is still its queue.
    const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(&figure));
    PutInto(*copy, second);
    first.OnRemoveSceneObject(&figure);
    DestroyNow(&figure);
    Frames(2);
    EXPECT_EQ(copy->GetComponentInChildren<Renderer>()->GetSharedMaterial()->GetRenderQueue(), 3000);
}

TEST_F(FigureTest, CopiesThatAreElsewhereLookAsAuthored) {
    Canvas& window = OpenWindow();
    const auto copy = [](const Component& source, Transform* parent) {
        const Ref<SceneObject> made = Instantiate(Ref<SceneObject>(source.sceneObject), parent);
        // Two frames give a copy time to find out where it is.
        Frames(2);
        return made;
    };
    const auto looks = [](const SceneObject& object) {
        const auto& renderer = *object.GetComponentInChildren<Renderer>();
        const Material& material = *renderer.GetSharedMaterial();
        return Format("{0} {1} {2} {3} {4}", renderer.GetLayer(), renderer.GetEnabled(), material.GetFloat("_AlphaMultiplier"),
                      material.IsKeywordEnabled("ENABLE_POST_EFFECT"), material.IsKeywordEnabled("ENABLE_SOFT_CLIP"));
    };
    auto& element = UiTest::Make<UI3DModel>(window, {0, 0, 60, 60});
    SceneObject& figure = MakeFigure();
    PutInto(figure, element);
    element.SetIsGrey(true);
    // Beside its source the copy joins the window, grey and all; without a parent it returns to
    // layer 0 and no keyword, although it was copied from altered materials.
    EXPECT_EQ(looks(*copy(*figure.transform, element.transform)), "19 True 1 True False");
    EXPECT_EQ(looks(*copy(*figure.transform, nullptr)), "0 True 1 False False");
    // No frame runs between the two, so the middle copy still wears the window's looks when it is
    // copied, and the last one has to find the authored ones through it.
    const Ref<SceneObject> second = Instantiate(Instantiate(Ref<SceneObject>(&figure)));
    Frames(2);
    EXPECT_EQ(looks(*second), "0 True 1 False False") << "a copy's copy, made at once";
    const Ref<SceneObject> first = Instantiate(Ref<SceneObject>(&figure), element.transform);
    EXPECT_EQ(looks(*copy(*first->transform, element.transform)), "19 True 1 True False");
    const Ref<SceneObject> late = copy(*figure.transform, element.transform);
    late->transform->SetParent(nullptr);
    Frames(10);
    EXPECT_EQ(looks(*late), "0 True 1 False False") << "one that leaves later";
    // A copy of a freed figure that is put into a window again must act like any other: its own
    // copy is plain while it stays grey.
    SceneObject& inside = *copy(*late->transform, nullptr);
    PutInto(inside, element);
    EXPECT_EQ(looks(*copy(*inside.transform, nullptr)), "0 True 1 False False");
    EXPECT_EQ(looks(inside), "19 True 1 True False") << "each has its own materials";
    const Ref<SceneObject> statue = Instantiate(Ref<SceneObject>(&figure));
    // Layer and keyword are the very ones the window would give, but set by hand on the copy, so
    // clearing the window's looks must not sweep them away.
    statue->GetComponentInChildren<Renderer>()->sceneObject->layer = GameLayers::UI3D;
    statue->GetComponentInChildren<Renderer>()->GetMaterial()->EnableKeyword("ENABLE_POST_EFFECT");
    Frames(2);
    EXPECT_EQ(looks(*statue), "19 True 1 True False") << "what scripts have set stays";
    element.SetIsGrey(false);
    // With the window's grey off, this keyword is the figure's own, so copies inherit it.
    figure.GetComponentInChildren<Renderer>()->GetMaterial()->EnableKeyword("ENABLE_POST_EFFECT");
    EXPECT_EQ(looks(*copy(*figure.transform, element.transform)), "19 True 1 True False");
    EXPECT_EQ(looks(figure), "19 True 1 True False");

    Renderer& part = *figure.GetComponentInChildren<Renderer>();
    const Ref<SceneObject> hidden = Instantiate(Ref<SceneObject>(&figure), element.transform);
    // Scripts hide both the copy, straight after it is made, and the source; each layer has to
    // outlast the window's.
    hidden->GetComponentInChildren<Renderer>()->sceneObject->layer = GameLayers::Invisible;
    part.sceneObject->layer = GameLayers::Invisible;
    EXPECT_EQ(copy(*figure.transform, element.transform)->GetComponentInChildren<Renderer>()->GetLayer(), GameLayers::Invisible);
    EXPECT_EQ(hidden->GetComponentInChildren<Renderer>()->GetLayer(), GameLayers::Invisible);
    // Values set while it is in the window count as the figure's own: the copy takes 7 and 3100
    // rather than 101 and 3000.
    part.sortingOrder = 7;
    part.GetMaterial()->SetRenderQueue(3100);
    const Ref<SceneObject> beside = copy(*figure.transform, element.transform);
    const Renderer& same = *beside->GetComponentInChildren<Renderer>();
    EXPECT_EQ(same.sortingOrder, 7);
    EXPECT_EQ(same.GetSharedMaterial()->GetRenderQueue(), 3100);
    EXPECT_EQ(part.sortingOrder, 7) << "which its copy leaves as it is";
    EXPECT_EQ(part.GetSharedMaterial()->GetRenderQueue(), 3100);

    const SoftMask& list = MakeSoftMask(window, {90, 40, 60, 80});
    list.sceneObject->AddComponent<UI::RectMask2D>();
    list.sceneObject->AddComponent<CanvasGroup>()->alpha = 0.5f;
    RectTransform& place = UiTest::MakeRect(list, {0, 0, 20, 20});
    MakeSparks(place);
    place.sceneObject->AddComponent<UIEffect>();
    // The effect's own renderer is off at 500, but its copies outside the list are on in both
    // rounds, with full alpha and no clipping.
    for (const float y : {0, 500}) { // where the list cuts it, and where one doesn't see it
        place.SetAnchoredPosition({0, y});
        Frames(2);
        EXPECT_EQ(looks(*place.sceneObject), Format("21 {0} 0.5 True True", y == 0));
        EXPECT_EQ(looks(*copy(place, window.transform)), "21 True 1 False False");
        EXPECT_EQ(looks(*copy(place, nullptr)), "0 True 1 False False");
    }

    for (const bool isWhole : {true, false}) { // or only a part of what the mask cuts
        const auto& row = UiTest::MakeImage(list, {0, 0, 60, 20});
        const auto& picture = UiTest::MakeImage(row, {0, 0, 20, 20});
        // The row's component gives the picture under it a masking material. A copy of the picture
        // alone comes without that component, and has to drop the material all the same.
        row.sceneObject->AddComponent<SoftMaskable>();
        EXPECT_NE(picture.GetMaterial(), UI::Graphic::DefaultMaterial());
        const auto copied = copy(isWhole ? row : picture, window.transform);
        EXPECT_EQ(copied->GetComponentInChildren<UI::Image>()->GetMaterial(), UI::Graphic::DefaultMaterial());
    }
}

TEST_F(WindowTest, AllInAWindowHasItsTurnInTheHierarchy) {
    Canvas& window = OpenWindow(100);
    const auto addEffect = [&](const std::string& name, std::initializer_list<int> orders) {
        RectTransform& place = UiTest::MakeRect(window, {0, 0, 10, 10}, name);
        std::vector<Renderer*> parts;
        for (const int order : orders) {
            SceneObject& part = MakeThing(PrimitiveType::Cube, {});
            part.transform->SetParent(&place);
            parts.push_back(part.GetComponent<Renderer>());
            parts.back()->sortingOrder = order;
        }
        place.sceneObject->AddComponent<UIEffect>();
        return parts;
    };
    const auto ordersOf = [](const std::vector<Renderer*>& parts) {
        std::vector<int> orders;
        for (const Renderer* part : parts) orders.push_back(part->sortingOrder);
        return orders;
    };
    using Orders = std::vector<int>;
    const auto glow = addEffect("Glow", {0, 3, 0});
    Canvas& nested = *UiTest::MakeRect(window, {0, 0, 10, 10}).sceneObject->AddComponent<Canvas>();
    nested.sceneObject->AddComponent<UIOverrideOrder>();
    const auto same = addEffect("Glow", {9}), next = addEffect("Star", {0});
    Frames(2);
    // Distinct authored orders take one step each: 0, 3 and 0 need two, so the nested canvas comes
    // at 103. One order stays free after it, which puts Star at 105.
    EXPECT_EQ(ordersOf(glow), (Orders{101, 102, 101}));
    EXPECT_EQ(nested.GetOrder(), 103);
    EXPECT_EQ(ordersOf(same), Orders{101}) << "things of one name share their turn";
    EXPECT_EQ(ordersOf(next), Orders{105});
    nested.transform->SetAsFirstSibling();
    Frames(1);
    EXPECT_EQ(nested.GetOrder(), 101);
    nested.transform->SetSiblingIndex(1);
    Frames(1);
    // Adding a picture changes the siblings but no effect or canvas with a turn, so orders are not
    // dealt out again and the script's value survives.
    glow[0]->sortingOrder = 150; // by scripts
    const auto& picture = UiTest::MakeImage(window, {});
    picture.transform->SetAsFirstSibling();
    Frames(1);
    EXPECT_EQ(glow[0]->sortingOrder, 150) << "nothing of its kind has moved";

    window.sortingOrder = 200;
    // Four orders from 200 end at 203, which the nested canvas takes. Star would come after it and
    // is held at 202 instead, the order below.
    OverrideOrderGroupMgr::Instance().SetGroupCanvasOrderInterval(4); // too few
    Frames(1);
    EXPECT_EQ(ordersOf(glow), (Orders{201, 202, 201}));
    EXPECT_EQ(nested.GetOrder(), 203);
    EXPECT_EQ(ordersOf(next), Orders{202}) << "the last one is for canvases";

    // Gives back the authored 0, 3 and 0 at once, not the 150 set later. The disabled effect
    // ignores the new window order, but its two orders stay reserved, so the canvas is at 303.
    glow[0]->GetComponentInParent<UIEffect>()->SetEnabled(false);
    EXPECT_EQ(ordersOf(glow), (Orders{0, 3, 0}));
    window.sortingOrder = 300;
    Frames(1);
    EXPECT_EQ(ordersOf(glow), (Orders{0, 3, 0}));
    EXPECT_EQ(nested.GetOrder(), 303) << "hidden things keep their turn";
    // The manager has to get through a frame after a window it ordered is gone.
    DestroyNow(window.sceneObject);
    Frames(1);
}

TEST_F(WindowTest, SparksFlyOnWhileTheGameIsPaused) {
    Canvas& window = OpenWindow();
    std::vector<float> sizes;
    // One second passes in each round while the game stands still. The frame before the pause is
    // 1/15 or 1/60 of a second long, which at speed 40 makes up to 4 units of difference in width;
    // the tolerance of 6 covers it.
    for (const int framerate : {15, 60}) {
        Time::captureFramerate = framerate;
        RectTransform& place = UiTest::MakeRect(window, {100, 50, 10, 10});
        ParticleSystem &sparks = MakeSparks(place), &other = MakeSparks(*window.transform);
        place.sceneObject->AddComponent<UIEffect>()->IsIgnoreTimeScale = true;
        Frames(1);
        const float before = other.GetBounds().GetSize().x;
        Time::timeScale = 0;
        Frames(framerate);
        EXPECT_EQ(other.GetBounds().GetSize().x, before);
        sizes.push_back(sparks.GetBounds().GetSize().x);
        // Set back so that the game's time runs again in the next round's first frame.
        Time::timeScale = 1;
        DestroyNow(place.sceneObject);
    }
    EXPECT_GT(sizes[0], 60);
    EXPECT_NEAR(sizes[0], sizes[1], 6);
}

TEST_F(WindowTest, SparksThatLeaveTheirWindowAreSeenInTheScene) {
    Canvas& window = OpenWindow();
    Transform& place = *SceneObject::Make("Effect")->AddComponent<RectTransform>();
    Renderer& renderer = *MakeSparks(place).GetComponent<Renderer>();
    renderer.sortingOrder = 4;
    place.sceneObject->AddComponent<UIEffect>();
    // A second round shows that the authored order of 4 was kept and not replaced by the window's
    // 101.
    for (int i = 0; i < 2; ++i) {
        place.SetParent(window.transform);
        Frames(2);
        EXPECT_EQ(renderer.GetLayer(), GameLayers::UIEffect1);
        EXPECT_EQ(renderer.sortingOrder, 101);
        place.SetParent(nullptr);
        Frames(2);
        EXPECT_EQ(renderer.GetLayer(), 0);
        EXPECT_EQ(renderer.sortingOrder, 4);
    }
}

TEST_F(FigureTest, WhatEndsAMaskLeavesTheOuterOnes) {
    Canvas& window = OpenWindow();
    auto& outer = UiTest::MakeImage(window, {0, 0, 60, 60}, Color::blue);
    outer.sceneObject->AddComponent<UI::Mask>();
    auto& inner = UiTest::MakeImage(outer, {0, 0, 30, 60}, Color::green);
    inner.sceneObject->AddComponent<UI::Mask>();
    auto &element = UiTest::Make<UI3DModel>(inner, {0, 0, 10, 10}), &other = UiTest::Make<UI3DModel>(inner, {0, 0, 10, 10});
    element.SetIsSupportMask(true);
    other.SetIsSupportMask(true);
    UiTest::MakeImage(inner, {0, 0, 100, 20}, Color::red); // comes later
    UiTest::MakeImage(outer, {0, 40, 100, 20}, Color::red);
    Frames(10);
    // Both elements share one graphic that ends the inner mask. The first red strip lies in the
    // inner mask and is cut at x = 30, so 45 is blue there; the second lies in the outer one and
    // is cut at 60, so 45 is red and 80 shows the scene's background.
    EXPECT_EQ(inner.GetComponentsInChildren<ClearMaskGraphic>().size(), 1u);
    const auto expect = [](int x, int y, const Color& color) { EXPECT_EQ(ScreenPixel(x, y), Color32(color)) << x << " " << y; };
    expect(20, 10, Color::red);
    expect(45, 10, Color::blue);
    expect(45, 50, Color::red);
    expect(80, 50, scene.backgroundColor);
    element.SetEnabled(false);
    Frames(2);
    EXPECT_EQ(inner.GetComponentsInChildren<ClearMaskGraphic>().size(), 0u);
}

TEST_F(WindowTest, WhatScrollsBackIntoViewIsOnAsItWas) {
    Canvas& window = OpenWindow();
    RectTransform& list = UiTest::MakeRect(window, {0, 0, 60, 60});
    list.sceneObject->AddComponent<UI::RectMask2D>();
    RectTransform& place = UiTest::MakeRect(list, {0, 0, 20, 20});
    Renderer &shown = *MakeSparks(place).GetComponent<Renderer>(), &hidden = *MakeSparks(place).GetComponent<Renderer>();
    // Switched off before the effect is added, so that it counts as the authored state and
    // scrolling back in doesn't turn it on.
    hidden.SetEnabled(false);
    place.sceneObject->AddComponent<UIEffect>();
    Frames(1);
    EXPECT_TRUE(shown.GetEnabled());
    place.SetAnchoredPosition({500, 0});
    Frames(1);
    EXPECT_FALSE(shown.GetEnabled());
    place.SetAnchoredPosition({30, 30});
    Frames(1);
    EXPECT_TRUE(shown.GetEnabled());
    EXPECT_FALSE(hidden.GetEnabled());
}

TEST_F(WindowTest, SparksAreCutWhereTheirListIsNow) {
    RectTransform& list = UiTest::MakeRect(OpenWindow(), {0, 0, 60, 60});
    list.sceneObject->AddComponent<UI::RectMask2D>();
    RectTransform& place = UiTest::MakeRect(list, {0, 0, 20, 20});
    const Renderer& sparks = *MakeSparks(place).GetComponent<Renderer>();
    place.sceneObject->AddComponent<UIEffect>();
    const auto expectCut = [&] {
        Frames(1);
        const auto corners = list.GetWorldCorners();
        EXPECT_EQ(sparks.GetSharedMaterial()->GetVector("_ClipRect"), Vector4(corners[0].x, corners[0].y, corners[2].x, corners[2].y));
    };
    expectCut();
    list.SetAnchoredPosition({30, 30});
    expectCut();
    // The view grows from 160 units to 200, so the list's corners move in the world though nobody
    // has touched the list. One frame must be enough for the material to follow.
    screens.orthographicSize = 100; // as when a phone is turned
    expectCut();
}

TEST_F(WindowTest, ListsCutWhatIsShownOnTheirCanvasesLater) {
    RectTransform& list = UiTest::MakeRect(OpenWindow(), {0, 0, 60, 60});
    list.sceneObject->AddComponent<UI::RectMask2D>();
    RectTransform& banner = UiTest::MakeRect(list, {0, 0, 60, 60});
    banner.sceneObject->AddComponent<Canvas>();
    auto& turn = *banner.sceneObject->AddComponent<UIOverrideOrder>();
    turn.isSupportClip = true;
    // The flag is a plain field set after the component was added; switching it off and on lets it
    // take effect.
    turn.SetEnabled(false);
    turn.SetEnabled(true);
    Frames(2);
    const auto& row = UiTest::MakeImage(banner, {0, 0, 100, 20});
    Frames(1);
    // Asserted, as the next line reads through it. The row is 100 wide and the list cuts it to 60.
    ASSERT_TRUE(row.GetClipRect());
    EXPECT_EQ(row.GetClipRect()->width, 60);
    turn.SetEnabled(false);
    Frames(1);
    EXPECT_FALSE(row.GetClipRect());
}

TEST_F(WindowTest, WindowsNeverFadeSharedMaterials) {
    RectTransform& place = UiTest::MakeRect(OpenWindow(), {0, 0, 20, 20});
    auto& group = *place.sceneObject->AddComponent<CanvasGroup>();
    Renderer& part = *MakeSparks(place).GetComponent<Renderer>();
    // Taken before the effect is added, while the renderer still has its authored material.
    const Ref<Material> shared = part.GetSharedMaterial();
    place.sceneObject->AddComponent<UIEffect>();
    for (const float alpha : {0.5f, 0.25f}) {
        group.alpha = alpha;
        Frames(1);
        EXPECT_EQ(part.GetSharedMaterial()->GetFloat("_AlphaMultiplier"), alpha);
        EXPECT_EQ(shared->GetFloat("_AlphaMultiplier"), 1);
        // Puts the shared material back, so the second round has to use a copy again before it
        // writes 0.25.
        MaterialMgr::Instance().ResumeSharedMaterials(&part); // as others do at the end of their effects
    }
}

TEST_F(FigureTest, APreviewShowsOneThingAndGivesItBack) {
    Canvas& window = OpenWindow();
    UiTest::MakeImage(window, {0, 0, width, height}, {0.1f, 0.1f, 0.2f, 1});
    RectTransform& place = UiTest::MakeRect(window, {120, 20, 0, 120}, "Preview");
    auto& image = *place.sceneObject->AddComponent<UI::RawImage>();
    Camera& eye = *SceneObject::Make("Eye", &place)->AddComponent<Camera>();
    eye.clearFlags = CameraClearFlags::SolidColor;
    eye.backgroundColor = {0.3f, 0.4f, 0.3f, 1};
    auto& display = *place.sceneObject->AddComponent<Kestrom::UI3DDisplay>();
    display.displayCamera = &eye;
    EXPECT_FALSE(image.GetEnabled());

    RenderSettings::Active().fog = true; // which stays in the scene
    SceneObject& figure = MakeFigure();
    const std::vector<Renderer*> parts = figure.GetComponentsInChildren<Renderer>();
    const Ref<Texture2D> picture = New<Texture2D>(4, 4, TextureFormat::RGBA32, false);
    // Both parts use one picture, so its mip bias may go back only when the last of them is done
    // with it.
    for (const Renderer* part : parts) part->GetSharedMaterial()->SetMainTexture(picture.Get());
    display.SetScale({30, 30, 30});
    display.DisplayOrthographic(figure, {0, 15, -100}, {}, 70);
    Time::captureFramerate = 15; // a finger turns it as far as in shorter frames
    Frames(1);
    EXPECT_FALSE(image.GetEnabled()) << "the layout has given it no size";
    place.SetSizeDelta({80, 120});
    EventSystems::PointerEventData drag;
    drag.delta = {150, 0};
    // 150 pixels at 0.2 degrees each, even with frames of 1/15 second.
    display.OnDrag(drag); // 30 degrees
    drag.pointerId = 1;
    display.OnDrag(drag); // a second finger adds nothing
    Time::captureFramerate = 50;
    Frames(2);
    EXPECT_EQ(image.GetTexture()->width, 80);
    EXPECT_EQ(picture->mipMapBias, -5);
    ExpectPicture("Preview");

    parts[0]->transform->SetParent(nullptr); // leaves without a word
    Frames(1);
    EXPECT_EQ(picture->mipMapBias, -5) << "the other one still wants it";
    display.ClearDisplay();
    EXPECT_EQ(picture->mipMapBias, 0);
    // The part that left on its own must be back on layer 0 too.
    for (const Renderer* part : parts) EXPECT_EQ(part->GetLayer(), 0);
    image.SetEnabled(false);
    eye.SetEnabled(false);
    display.DisplayOrthographic(figure, {0, 15, -100}, {}, 70);
    EXPECT_TRUE(image.GetEnabled() && eye.GetEnabled());
    display.ClearDisplay();
    place.sceneObject->SetActive(false);
    EXPECT_FALSE(image.GetTexture());

    // A display asked to show something while its window is closed has to make its texture once it
    // opens.
    auto& hidden = UiTest::Make<UI::RawImage>(place, {0, 0, 20, 20});
    auto& next = *hidden.sceneObject->AddComponent<Kestrom::UI3DDisplay>();
    next.displayCamera = SceneObject::Make("Eye")->AddComponent<Camera>();
    next.DisplayPerspective(figure, {0, 0, -9}, {});
    place.sceneObject->SetActive(true);
    Frames(1);
    EXPECT_TRUE(hidden.GetTexture());
}

TEST_F(FigureTest, APreviewHasItsSizeOnEveryScreen) {
    screens.orthographicSize = 1; // so the units of windows are small
    Canvas& window = OpenWindow();
    RectTransform& place = UiTest::MakeRect(window, {120, 20, 80, 120}, "Preview");
    place.sceneObject->AddComponent<UI::RawImage>();
    auto& display = *place.sceneObject->AddComponent<Kestrom::UI3DDisplay>();
    Transform& root = *SceneObject::Make("Root", &place)->transform;
    display.fitScaleRoot = &root;
    display.displayCamera = SceneObject::Make("Eye", &root)->AddComponent<Camera>();
    display.DisplayPerspective(MakeFigure(), {0, 0, -9}, {});
    // No frame has run yet. A window unit is 2 / 160 of a world unit here, and the root has to
    // undo that, or the figure and its camera would be tiny.
    EXPECT_NEAR(root.GetLossyScale().x, 1, 1e-4f) << "though the window is new";
    // Zero comes before 0.5 because a scale of nothing can't be undone by dividing, and the root
    // has to recover from it.
    for (const float scale : {2.0f, 0.0f, 0.5f}) {
        place.SetLocalScale({scale, scale, scale});
        screens.orthographicSize = 3;
        Frames(2);
        EXPECT_NEAR(root.GetLossyScale().x, scale, 1e-4f);
    }
    place.SetSizeDelta({240, 120}); // the device is turned
    Frames(1);
    EXPECT_EQ(display.displayCamera->GetAspect(), 2) << "or the thing would be drawn out";
}

TEST_F(FigureTest, AnOpenWindowNeedsNoNewMemory) {
    Canvas& window = OpenWindow();
    SoftMask& soft = MakeSoftMask(window, {0, 0, 100, 100});
    UiTest::MakeImage(soft, {0, 0, 60, 80}).sceneObject->AddComponent<Kestrom::UIGrayscale>()->SetGrayScale(9);
    soft.sceneObject->AddComponent<SoftMaskable>();
    RectTransform& place = UiTest::MakeRect(soft, {0, 0, 60, 40});
    MakeSparks(place);
    place.sceneObject->AddComponent<UIEffect>()->IsIgnoreTimeScale = true;
    PutInto(MakeFigure(), UiTest::Make<UI3DModel>(window, {0, 0, 60, 60}));
    auto& display = *UiTest::Make<UI::RawImage>(window, {0, 0, 60, 60}).sceneObject->AddComponent<Kestrom::UI3DDisplay>();
    display.displayCamera = SceneObject::Make("Eye")->AddComponent<Camera>();
    display.DisplayPerspective(MakeFigure(), {0, 0, -9}, {});
    // Sixty frames let buffers grow and things made on first use be made; only the twenty after
    // them must get by without allocating.
    Frames(60);
    const size_t before = CountAllocations();
    Frames(20);
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(FigureTest, SomeOfItsEffectsShowInWindowsAlone) {
    SceneObject &figure = MakeFigure(), &glow = *SceneObject::Make("Glow", figure.transform), &window = *SceneObject::Make("Window");
    window.AddComponent<Kestrom::UI3DDisplay>();
    // The empty entry has to be passed over.
    figure.AddComponent<LimitSceneEffects>()->effects = {&glow, nullptr};
    const auto isShown = [&] {
        Frames(1);
        return glow.IsActiveSelf();
    };
    EXPECT_FALSE(isShown());
    // A parent with a UI3DDisplay counts as a window; so does the layer UIScene further down,
    // without any parent.
    figure.transform->SetParent(window.transform);
    EXPECT_TRUE(isShown());
    figure.transform->SetParent(nullptr);
    EXPECT_FALSE(isShown());
    figure.layer = GameLayers::UIScene;
    EXPECT_TRUE(isShown());
    figure.layer = 0;
    EXPECT_FALSE(isShown());
}

} // namespace Client
