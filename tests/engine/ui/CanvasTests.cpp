/*
 * Builds small scenes out of canvases, images, texts and layouts, runs frames, and checks the
 * pixels, picture, positions or complaints that result. Several tests change a scene between
 * frames, because a canvas has to notice changes made after it was first drawn. Two long random
 * tests need no stored picture: one compares the screen with a simple painter kept in step by
 * RandomScreen, the other compares a canvas that followed its changes with the same canvas marked
 * to be made anew. The random generators have fixed seeds, so a failing seed or step can be
 * repeated. Complaints gather in a list that tests empty when they check it.
 */
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "support/pictures/UiTest.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/scene/LoadedScene.h"
#include "engine/ui/canvas/CanvasContent.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/MeshEffects.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/layout/GridLayoutGroup.h"
#include "engine/ui/layout/LayoutRebuilder.h"
#include "engine/ui/layout/SizeFitters.h"
#include "engine/ui/text/Text.h"

#include <functional>
#include <random>

namespace Engine {

using UI::Image;
using UI::Mask;
using UI::RectMask2D;

struct CanvasTest : UiTest {};

// Two screens start without a canvas. Bubble gets one after 45 silent frames, so it must never be
// named. Shop stays without one for all 145 frames and must bring exactly one complaint, which
// names its first image, Window, and not the second one as well.
TEST_F(CanvasTest, AScreenWithoutACanvasIsToldOnceAfterASecond) {
    const SceneObject &shop = *SceneObject::Make("Shop"), &bubble = *SceneObject::Make("Bubble");
    MakeImage(*shop.transform, {0, 0, 10, 10}).sceneObject->SetName("Window");
    MakeImage(*shop.transform, {0, 0, 5, 5});
    MakeImage(*bubble.transform, {0, 0, 10, 10});
    for (int i = 0; i < 45; ++i) Frame::Run();
    EXPECT_EQ(complaints, std::vector<std::string>());
    bubble.transform->SetParent(MakeCanvas().transform);
    for (int i = 0; i < 100; ++i) Frame::Run();
    EXPECT_EQ(std::exchange(complaints, {}),
              std::vector<std::string>{"[Canvas]nobody sees Window, as there is no Canvas from it up to Shop: add { \"Canvas\": {} } to "
                                       "the top of the screen"});
}

TEST_F(CanvasTest, AScreenLooksAsItWasMade) {
    UseScreen(320, 240);
    Canvas& canvas = MakeCanvas();
    Image& panel = MakeImage(canvas, {10, 10, 300, 220}, {0.2f, 0.25f, 0.35f, 1});
    panel.sceneObject->AddComponent<UI::Shadow>()->SetEffectDistance({4, -4});
    MakeImage(panel, {20, 150, 60, 50}, Color::red).SetSprite(MakeSprite());
    Image& sliced = MakeImage(panel, {100, 150, 120, 50});
    sliced.SetSprite(MakeSprite());
    sliced.SetImageType(Image::Type::Sliced);
    Image& tiled = MakeImage(panel, {20, 80, 100, 50});
    tiled.SetSprite(MakeSprite());
    tiled.SetImageType(Image::Type::Tiled);
    // The cast runs through the fill methods numbered 0 to 4, so it relies on the order of the
    // enum. The images start at x = 20, 70, 120, 170 and 220, and being 40 wide they leave gaps of
    // 10.
    for (int i = 0; i < 5; ++i) {
        Image& filled = MakeImage(panel, {20.0f + 50 * static_cast<float>(i), 20, 40, 40}, Color::yellow);
        filled.SetImageType(Image::Type::Filled);
        filled.SetFillMethod(static_cast<Image::FillMethod>(i));
        filled.SetFillAmount(0.7f);
    }
    // A turned child under a rectangular mask, and one under a round one.
    Image& window = MakeImage(panel, {140, 80, 50, 50}, {0, 0.4f, 0, 1});
    window.sceneObject->AddComponent<RectMask2D>();
    // The bar is 90 wide and starts 20 left of a window only 50 wide, so it would stick out on
    // both sides. Being turned, it has slanted edges that must still be cut along the straight
    // edges of the window.
    MakeImage(window, {-20, 10, 90, 20}, Color::white).transform->SetLocalEulerAngles({0, 0, 30});
    Image& round = MakeImage(panel, {210, 80, 50, 50});
    round.SetImageType(Image::Type::Filled);
    round.SetFillMethod(Image::FillMethod::Radial90);
    round.SetFillAmount(0.5f);
    // The mask's own graphic is hidden, so its shape can be seen only by what it leaves of the
    // blue bar.
    round.sceneObject->AddComponent<Mask>()->SetShowMaskGraphic(false);
    MakeImage(round, {-10, 0, 100, 25}, Color::blue);
    Frame::Run();
    ExpectPicture("Canvas");
}

// Only eight masks above each other have a bit of the stencil.
TEST_F(CanvasTest, TheNinthMaskIsAPlainImage) {
    UseScreen(64, 64);
    const Component* parent = &MakeCanvas();
    for (int i = 0; i < 8; ++i) {
        // The masks get narrower from 40 down to 33, so the eighth one alone decides where its
        // children end: x = 30 lies inside it and x = 35 outside, where the white of the wider
        // masks still shows.
        Image& mask = MakeImage(*parent, {0, 0, 40.0f - static_cast<float>(i), 40});
        mask.sceneObject->AddComponent<Mask>();
        parent = &mask;
    }
    Image& ninth = MakeImage(*parent, {0, 0, 60, 20}, Color::red);
    ninth.sceneObject->AddComponent<Mask>();
    // Blue reaches from y = 10 to 30, but the ninth image ends at 20. A pixel at y = 25 is
    // therefore blue only if the ninth mask does not cut its child.
    MakeImage(ninth, {0, 10, 60, 20}, Color::blue);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(30, 5), (Color32{255, 0, 0, 255}));
    EXPECT_EQ(ScreenPixel(35, 5), (Color32{255, 255, 255, 255})) << "cut by the eighth";
    EXPECT_EQ(ScreenPixel(30, 25), (Color32{0, 0, 255, 255})) << "not cut by the ninth";
    EXPECT_EQ(ScreenPixel(35, 25), (Color32{255, 255, 255, 255}));
    // One complaint for the one mask that found no bit left; the eight before it are silent.
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
}

TEST_F(CanvasTest, WhatIsMaskedFollowsItsMaterial) {
    UseScreen(160, 80);
    Canvas& canvas = MakeCanvas();
    // A copy, because the loop below changes its colour, and the default material is shared by
    // other graphics.
    const Ref<Material> material = New<Material>(*UI::Graphic::DefaultMaterial());
    MakeImage(canvas, {5, 5, 70, 70}).SetMaterial(material.Get());
    Image& round = MakeImage(canvas, {85, 5, 70, 70}, {0.3f, 0.3f, 0.3f, 1});
    round.SetImageType(Image::Type::Filled);
    round.SetFillAmount(0.8f);
    round.SetMaterial(material.Get()); // the mask's own graphic, too
    round.sceneObject->AddComponent<Mask>();
    Image& icon = MakeImage(round, {10, 10, 60, 50});
    icon.SetSprite(MakeSprite());
    icon.SetMaterial(material.Get());
    for (const Color& color : {Color::white, Color::red, Color::green}) {
        // Only the material changes here; no image is told. The first pixel lies in the plain
        // image, the second in the icon under the mask. If masked graphics drew with a copy of the
        // material that is not kept up to date, the second pixel would keep an old colour.
        material->SetColor(color);
        Frame::Run();
        EXPECT_EQ(ScreenPixel(40, 40), Color32(color));
        EXPECT_EQ(ScreenPixel(110, 35), Color32(color));
    }
}

TEST_F(CanvasTest, ImagesAreDrawnAfterAllShadersWereLoadedAnew) {
    const Canvas& canvas = MakeCanvas();
    MakeImage(canvas, {0, 0, 64, 64}, Color::red);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(9, 9), (Color32{255, 0, 0, 255}));
    // Ends the shader while the default material still refers to it. The green image covers the
    // red one completely, so the last check passes only if something new can be drawn after that.
    Objects::End(*UI::Graphic::DefaultMaterial()->GetShader());
    MakeImage(canvas, {0, 0, 64, 64}, Color::green);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(9, 9), (Color32{0, 255, 0, 255}));
}

// Canvases and other things are sorted together: by order first, then by distance.
TEST_F(CanvasTest, ThingsLieBetweenCanvases) {
    // The camera stands at z = -10 and looks towards greater z, so a smaller z is nearer. World
    // position 0 is the middle of the screen, which makes pixel x equal to world x + 32.
    Camera& camera = MakeCamera({0, 0, -10}, {});
    camera.orthographic = true;
    camera.orthographicSize = 32; // a unit is a pixel
    const auto makeCanvas = [&](int order, float z, const Rect& rect, const Color& color) -> Canvas& {
        Canvas& canvas = MakeCanvas(RenderMode::WorldSpace);
        canvas.sortingOrder = order;
        canvas.transform->SetPosition({0, 0, z});
        canvas.GetComponent<RectTransform>()->SetSizeDelta({64, 64});
        MakeImage(canvas, rect, color);
        return canvas;
    };
    Canvas& below = makeCanvas(101, 0, {0, 0, 64, 64}, Color::red);
    Canvas& above = makeCanvas(103, 6, {0, 32, 64, 32}, Color::blue);
    // One large particle over the right half.
    auto& particles = *SceneObject::Make("Effect")->AddComponent<ParticleSystem>();
    // The particle's middle lies at x = 48 and it is 96 wide, so it covers 0 to 96 in the world:
    // pixel 32 and all to the right of it. Without speed and radius it stays exactly there.
    particles.transform->SetPosition({16 + 32, 0, 3});
    particles.main.startSpeed = particles.shape.radius = 0;
    particles.main.startSize = 96;
    particles.main.startColor.colorMax = Color::black;
    particles.emission = {.rateOverTime = 0, .bursts = {{0, 1, 1}}};
    // Moves the effect on by hand so that its single particle exists before the first frame is
    // drawn.
    particles.Simulate(0.1f);
    auto& effect = *particles.GetComponent<Renderer>();
    effect.sortingOrder = 102;
    const auto expect = [](const Color32& left, const Color32& lowerRight, const Color32& upperRight) {
        Frame::Run();
        EXPECT_EQ(ScreenPixel(8, 8), left);
        EXPECT_EQ(ScreenPixel(56, 8), lowerRight);
        EXPECT_EQ(ScreenPixel(56, 56), upperRight);
    };
    const Color32 red = Color::red, blue = Color::blue, black = Color::black;
    expect(red, black, blue);
    // With equal orders the distance decides: red is 10 away from the camera, the particle 13 and
    // blue 16.
    below.sortingOrder = above.sortingOrder = effect.sortingOrder = 0;
    expect(red, red, red); // the nearest lies on top
    // Red is now 19 away and thus the farthest. The particle, at 13, covers both red and blue on
    // the right, while the left pixel has nothing but red.
    below.transform->SetPosition({0, 0, 9});
    expect(red, black, black);
}

// Both roots cover the same pixel. The nested canvas first counts with the order of low and stays
// under high, whose order is 5. Once it overrides, its own 9 beats that 5.
TEST_F(CanvasTest, ANestedCanvasHasTheOrderOfItsRoot) {
    Canvas &low = MakeCanvas(), &high = MakeCanvas();
    high.sortingOrder = 5;
    MakeImage(high, {0, 0, 64, 64}, Color::red);
    Canvas& nested = *MakeRect(low, {0, 0, 64, 64}).sceneObject->AddComponent<Canvas>();
    nested.sortingOrder = 9; // has no effect until it overrides
    MakeImage(nested, {0, 0, 64, 64}, Color::blue);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(8, 8), Color32(Color::red));
    nested.SetOverrideSorting(true);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(8, 8), Color32(Color::blue));
}

TEST_F(CanvasTest, ACanvasMayBeMadeAnewInOneFrame) {
    Canvas& root = MakeCanvas();
    UI::Image& image = MakeImage(root, {0, 0, 64, 64}, Color::red);
    // The image comes first and gets a canvas of its own, nested in the root. That canvas is still
    // there in the second round, so the root is then replaced with a nested canvas below it.
    for (const Component* owner : {static_cast<Component*>(&image), static_cast<Component*>(&root)}) {
        SceneObject& object = *owner->sceneObject;
        object.GetOrAddComponent<Canvas>();
        Frame::Run();
        // The old canvas is destroyed and the new one added with no frame between. The image must
        // be seen in the first frame after that and also in the second, in case the end of the old
        // canvas takes effect late.
        Destroy(object.GetComponent<Canvas>());
        object.AddComponent<Canvas>();
        for (int i = 0; i < 2; ++i) {
            Frame::Run();
            EXPECT_EQ(ScreenPixel(9, 9), (Color32{255, 0, 0, 255}));
        }
    }
}

// Wakes before what comes after it.
struct Waker : Behaviour {
    ENGINE_TYPE(Waker, Behaviour)

public:
    // Shared by all Wakers. It must be set before a Waker is enabled, since calling an empty
    // std::function throws.
    static inline std::function<void()> react;

private:
    void OnEnable() override { react(); }
};
ENGINE_DESCRIBE(Waker) {}

TEST_F(CanvasTest, WhatEndsWhileItsWindowWakesIsForgotten) {
    auto& group = *SceneObject::Make("Group")->AddComponent<UI::ToggleGroup>();
    SceneObject *window = nullptr, *part = nullptr;
    // Each of these runs inside OnEnable of the Waker, when the window is only partly awake. They
    // end the part, the window itself, the part after it left the window, the part after its
    // toggle joined a group, and the image alone after the canvas was asked for its graphics. They
    // capture window and part by reference, so they act on the objects of the current round.
    const std::function<void()> ends[] = {
        [&] { DestroyNow(part); },
        [&] { DestroyNow(window); },
        [&] { part->transform->SetParent(nullptr), DestroyNow(part); },
        [&] { part->GetComponent<UI::Toggle>()->SetGroup(&group), DestroyNow(part); },
        [&] { EXPECT_EQ(window->GetComponent<Canvas>()->GetContent().GetGraphics().size(), 0u), DestroyNow(part->GetComponent<Image>()); },
    };
    // With false the parts are added to an inactive window and wake for the first time during the
    // test. With true they have been awake before and are woken again, so traces of their first
    // waking may remain.
    for (const bool wasShown : {false, true})
        for (const auto& end : ends) {
            // This reference tells later whether the window still exists; the plain pointer
            // cannot, as it does not change when the window ends.
            const Ref<SceneObject> made = window = SceneObject::Make("Window").Get();
            window->SetActive(wasShown);
            // In an active window the Waker is enabled as soon as it is added, when part does not
            // yet point to this round's object. So it must do nothing until the window is
            // complete.
            Waker::react = [] {};
            const auto& canvas = *window->AddComponent<Canvas>();
            MakeRect(canvas, {}).sceneObject->AddComponent<Waker>();
            const Component& holder = MakeRect(canvas, {}); // notices nothing of its children before it wakes
            MakeImage(holder, {0, 0, 64, 64});
            part = MakeImage(holder, {0, 0, 64, 64}).sceneObject;
            part->AddComponent<Canvas>();
            part->AddComponent<UI::Toggle>()->SetIsOn(true);
            window->SetActive(false);
            Waker::react = end;
            window->SetActive(true);
            EXPECT_FALSE(group.AnyTogglesOn());
            Frame::Run();
            // The window's canvas is the only root, or there is none if the window was ended. The
            // part has a canvas too, which would count as a root if it were remembered after
            // leaving the window.
            EXPECT_EQ(Canvas::Roots().size(), made ? 1u : 0u);
            DestroyNow(made.Get());
        }
}

// Whatever becomes of them and of what they stand in.
// Scripts group pictures by objects without a rectangle.
TEST_F(CanvasTest, PicturesBelowPlainObjectsAreSeenWhereTheyAreNow) {
    const Canvas &below = MakeCanvas(), &above = MakeCanvas();
    Transform *group = SceneObject::Make("group", below.transform)->transform,
              *other = SceneObject::Make("group", above.transform)->transform;
    const auto make = [&](const Color& color) {
        auto& image = *SceneObject::Make("image", group)->AddComponent<Image>();
        image.SetColor(color);
        return image.transform;
    };
    Transform *red = make(Color::red), *green = make(Color::green);
    const auto seen = [] {
        Frame::Run();
        return ScreenPixel(32, 32);
    };
    EXPECT_EQ(seen(), Color32(Color::green));
    red->SetAsLastSibling();
    EXPECT_EQ(seen(), Color32(Color::red));
    // Green moves to the canvas drawn later, so it covers red although red was the last sibling in
    // the old group.
    green->SetParent(other);
    EXPECT_EQ(seen(), Color32(Color::green));
    // Without a canvas above it green is not drawn at all, and red shows again.
    green->SetParent(nullptr);
    EXPECT_EQ(seen(), Color32(Color::red));
    red->sceneObject->AddComponent<Canvas>(); // which is drawn on its own where it goes
    EXPECT_EQ(seen(), Color32(Color::red));
    red->SetParent(green);
    red->sceneObject->SetActive(false);
    EXPECT_EQ(seen(), Color32(Color::black));
    // Red is a child of green by now, so it has to be ended before its parent.
    for (Transform* gone : {red, green}) DestroyNow(gone->sceneObject);
    EXPECT_EQ(seen(), Color32(Color::black));
}

TEST_F(CanvasTest, ARectangleStaysWhereItIsWhenToldNonsense) {
    RectTransform& rectangle = MakeRect(MakeCanvas(), {10, 20, 30, 40});
    Frame::Run();
    const auto corners = rectangle.GetWorldCorners();
    // 1e30 is finite, so a check for NAN and infinity alone would let it through.
    for (const float odd : {NAN, INFINITY, 1e30f}) {
        rectangle.SetAnchoredPosition({odd, 0});
        rectangle.SetAnchoredPosition3D({0, odd, 0});
        // The other number is a valid 0, yet it must not be taken over either: a call with one odd
        // number has to leave the whole rectangle as it was.
        rectangle.SetSizeDelta({0, odd});
        rectangle.SetSize({odd, 0});
        rectangle.SetPivot({odd, 0});
        rectangle.SetAnchorMin({0, odd});
        rectangle.SetOffsetMax({odd, 0});
        rectangle.SetInsetAndSizeFromParentEdge(RectTransform::Edge::Top, odd, 5);
        rectangle.SetPosition({0, odd, 0});
    }
    EXPECT_EQ(rectangle.GetWorldCorners(), corners);
    // The position is that of the middle: 10 + 30 / 2 = 25 and 20 + 40 / 2 = 40.
    EXPECT_EQ(rectangle.GetAnchoredPosition(), (Vector2{25, 40}));
    // The 3 numbers go through 9 calls each, and all 27 together bring a single complaint.
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
}

TEST_F(CanvasTest, CanvasesComeInTheOrderOfTheHierarchy) {
    std::mt19937 random(4);
    const auto roll = [&](size_t sides) { return random() % sides; };
    std::vector<Ref<SceneObject>> objects;
    const auto any = [&] { return objects.empty() ? nullptr : objects[roll(objects.size())].Get(); };
    // Finds the roots the slow way, by walking through every scene from its top objects down.
    // Canvas::Roots has to give the same canvases in the same order after every step.
    const auto expected = [] {
        std::vector<Canvas*> roots;
        for (const auto& scene : LoadedScene::All())
            for (const Ref<SceneObject>& object : scene->roots.All())
                std::ranges::copy_if(object->GetComponentsInChildren<Canvas>(), std::back_inserter(roots),
                                     [](const Canvas* canvas) { return canvas->GetEnabled() && canvas->IsRootCanvas(); });
        return roots;
    };
    size_t most = 0;
    for (int step = 0; step < 3000; ++step) {
        // References to ended objects equal null. They are removed first, so that any() gives null
        // only when no object is left, and then the switch makes a new one.
        std::erase(objects, nullptr);
        SceneObject *object = any(), *other = any();
        Canvas* canvas = object ? object->GetComponent<Canvas>() : nullptr;
        switch (object ? roll(9) : 0) {
        case 0:
        case 1: objects.push_back(SceneObject::Make("object", other && roll(3) ? other->transform : nullptr)); break;
        case 2: object->transform->SetSiblingIndex(static_cast<int>(roll(5))); break;
        case 3:
            // An object must not be put below itself or its own descendants, as that would close a
            // ring in the hierarchy.
            if (!other->transform->IsChildOf(*object->transform)) object->transform->SetParent(roll(3) ? other->transform : nullptr);
            break;
        case 4: object->SetActive(roll(3)); break;
        case 5: canvas ? canvas->SetEnabled(roll(3)) : void(object->AddComponent<Canvas>()); break;
        case 6: DestroyNow(canvas); break;
        case 7:
            // Objects are ended only while there are more than 40, so the hierarchy can grow
            // before it is thinned out.
            if (objects.size() > 40) DestroyNow(object);
            break;
        case 8:
            if (!roll(9)) SurviveSceneLoads(*object);
        }
        const std::vector<Canvas*> roots = expected();
        ASSERT_TRUE(std::ranges::equal(Canvas::Roots(), roots)) << "step " << step;
        most = std::max(most, roots.size());
    }
    // Makes sure that the comparison meant something: at some step there were at least six roots
    // to put in order.
    EXPECT_GT(most, 5u);
}

// A screen that grows at random, and what it must look like: each image over all before it, cut and faded by those above it.
class RandomScreen {
public:
    static constexpr int size = 96;

    // The textures are plain white, so an image shows exactly its colour and the painter need not
    // know the sprites. An opaque grey ground comes first, then twelve trees of images. Depth 3
    // allows four levels, so at most four masks lie in each other, fewer than the eight that the
    // stencil has bits for.
    RandomScreen(const Component& canvas, unsigned seed) : random(seed) {
        for (Ref<Sprite>& sprite : sprites) {
            const Ref<Texture2D> texture = New<Texture2D>(4, 4, TextureFormat::RGBA32, false);
            texture->SetPixels(std::vector<Color>(16, Color::white));
            texture->Apply();
            sprite = Sprite::Create(texture.Get(), {0, 0, 4, 4}, {0.5f, 0.5f});
        }
        pixels.resize(size * size, Color::black);
        Add(canvas, {}, {0, 0, size, size}, 1, {0, 0, size, size}, {0.5f, 0.5f, 0.5f, 1});
        for (int i = 0; i < 12; ++i) Grow(canvas, {}, {0, 0, size, size}, 1, 3);
    }
    Color32 At(int x, int y) const { return pixels[static_cast<size_t>(y * size + x)]; }

private:
    std::mt19937 random;
    std::array<Ref<Sprite>, 3> sprites; // of different textures, so that neighbours cannot always be joined
    std::vector<Color> pixels;

    int Roll(int sides) { return static_cast<int>(random() % static_cast<unsigned>(sides)); }
    // From 0 to 1 in steps of 1/255, so each value fits a colour channel of eight bits.
    float Part() { return static_cast<float>(Roll(256)) / 255; }

    // Makes the real image and paints the same one into pixels. rect is relative to the parent,
    // whose lower left corner on the screen is origin, while clip is already in screen
    // coordinates. Calls must come in drawing order, parents before children, since each one
    // blends over what is there.
    UI::Image& Add(const Component& parent, const Vector2& origin, const Rect& clip, float alpha, const Rect& rect, const Color& color) {
        UI::Image& image = UiTest::MakeImage(parent, rect, color);
        image.SetSprite(sprites[static_cast<size_t>(Roll(3))].Get());
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x) {
                // A pixel belongs to a rectangle if its middle does.
                const Vector2 middle(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
                Color& pixel = pixels[static_cast<size_t>(y * size + x)];
                if (clip.Contains(middle) && rect.Contains(middle - origin)) pixel = Maths::Lerp(pixel, color, color.a * alpha);
            }
        return image;
    }
    void Grow(const Component& parent, const Vector2& origin, Rect clip, float alpha, int depth) {
        const Rect rect(static_cast<float>(Roll(70) - 10), static_cast<float>(Roll(70) - 10), static_cast<float>(8 + Roll(50)),
                        static_cast<float>(8 + Roll(50)));
        const int kind = Roll(4);
        // Halved before Add, because a group fades its own image as well as those below. The clip
        // is narrowed only after Add, because a mask does not cut its own image.
        if (kind == 2) alpha *= 0.5f;
        UI::Image& image = Add(parent, origin, clip, alpha, rect, {Part(), Part(), Part(), Roll(2) ? 1 : Part()});
        if (kind == 2) image.sceneObject->AddComponent<CanvasGroup>()->alpha = 0.5f;
        if (kind == 0 || kind == 1) { // what is below stays inside
            if (kind == 0)
                image.sceneObject->AddComponent<RectMask2D>();
            else
                image.sceneObject->AddComponent<Mask>();
            // The new clip is the overlap of the old one and this image. With a clip from 0 to 96
            // and an image from -10 to 10, low is 0 and high is 10, so 10 remain. Where they don't
            // meet, high - low is negative and becomes 0, which leaves nothing visible.
            const Vector2 low = Maths::Max(clip.GetMin(), rect.GetMin() + origin), high = Maths::Min(clip.GetMax(), rect.GetMax() + origin);
            clip = {low.x, low.y, std::max(0.0f, high.x - low.x), std::max(0.0f, high.y - low.y)};
        }
        // Children are placed from the lower left corner of this image, so that corner is added to
        // the origin. At depth 0 there are none, which ends the recursion.
        for (int i = depth > 0 ? Roll(4) : 0; i > 0; --i) Grow(image, origin + rect.GetMin(), clip, alpha, depth - 1);
    }
};

TEST_F(CanvasTest, JoinedImagesLookAsIfDrawnOneByOne) {
    UseScreen(RandomScreen::size, RandomScreen::size);
    for (unsigned seed = 1; seed <= 40; ++seed) {
        Canvas& canvas = MakeCanvas();
        const RandomScreen expected(canvas, seed);
        Frame::Run();
        int wrong = 0;
        for (int y = 1; y < RandomScreen::size; y += 3)
            for (int x = 1; x < RandomScreen::size; x += 3) {
                const Color32 shown = ScreenPixel(x, y), known = expected.At(x, y);
                // The painter blends with floats and the screen rounds to whole steps, so a
                // difference of up to 4 per channel is let through.
                wrong += std::abs(shown.r - known.r) > 4 || std::abs(shown.g - known.g) > 4 || std::abs(shown.b - known.b) > 4;
            }
        EXPECT_EQ(wrong, 0) << "seed " << seed;
        DestroyNow(canvas.sceneObject);
    }
}

// Single pieces are made anew where they are. Nobody must see that.
TEST_F(CanvasTest, ChangesLookAsOnACanvasThatIsMadeAnew) {
    constexpr int size = 128, count = 300;
    UseScreen(size, size);
    const Canvas& canvas = MakeCanvas();
    std::mt19937 random(7);
    const auto roll = [&](int sides) { return static_cast<int>(random() % static_cast<unsigned>(sides)); };
    const auto part = [&] { return static_cast<float>(roll(256)) / 255; };
    std::vector<Component*> objects;
    std::vector<Transform*> groups = {canvas.transform, MakeCanvas().transform}; // the others have no rectangle
    const auto anyGroup = [&] { return groups[static_cast<size_t>(roll(static_cast<int>(groups.size())))]; };
    for (int i = 0; i < count; ++i) {
        // Each round adds exactly one object, so roll(i) always hits an existing one. The first
        // ten go straight into a group or canvas.
        const Component& parent = *(i > 9 && roll(2) ? objects[static_cast<size_t>(roll(i))]->transform : anyGroup());
        if (i % 20 == 0) groups.push_back(SceneObject::Make("group", parent.transform)->transform);
        const Rect rect(static_cast<float>(roll(100) - 10), static_cast<float>(roll(100) - 10), 40, 24);
        if (i % 3) {
            UI::Image& image = MakeImage(parent, rect, {part(), part(), part(), 1});
            objects.push_back(&image);
            if (i % 20 == 1) image.sceneObject->AddComponent<Mask>();
            if (i % 20 == 2) image.sceneObject->AddComponent<RectMask2D>();
            if (i % 20 == 4) image.sceneObject->AddComponent<CanvasGroup>();
            if (i % 20 == 5) image.sceneObject->AddComponent<Canvas>()->SetOverrideSorting(i > 60);
        } else {
            auto& text = Make<UI::Text>(parent, rect);
            text.SetFont(Font::BuiltIn());
            text.SetText("Text");
            objects.push_back(&text);
        }
    }
    const auto change = [&](const Component& object) {
        SceneObject& owner = *object.sceneObject;
        // The cast holds because objects contains only images and texts, which have rectangles;
        // the plain groups are kept apart.
        auto& rectangle = static_cast<RectTransform&>(*object.transform);
        auto* graphic = owner.GetComponent<UI::Graphic>();
        auto* image = Cast<Image>(graphic);
        auto* group = owner.GetComponent<CanvasGroup>();
        // Only objects with a CanvasGroup can roll 11 or 12, which both lead to the default case.
        switch (roll(group ? 13 : 11)) {
        case 0: rectangle.SetAnchoredPosition(rectangle.GetAnchoredPosition() + Vector2(part() * 9 - 4, part() * 9 - 4)); break;
        case 1: rectangle.SetSizeDelta({part() * 60, part() * 40}); break;
        case 2: graphic->SetColor({part(), part(), part(), part()}); break;
        case 3: graphic->FadeTint({1, 1, 1, part()}, 0); break;
        case 4: image ? image->SetSprite(roll(2) ? MakeSprite() : nullptr) : void(); break;
        case 5: image ? void() : static_cast<UI::Text*>(graphic)->SetText(std::string(static_cast<size_t>(roll(12)), 'a')); break;
        // This and the next two cases act only one time in four, so that hiding and reordering
        // stay rarer than the other changes.
        case 6: roll(4) ? void() : owner.SetActive(roll(2)); break;
        case 7: roll(4) ? void() : rectangle.SetSiblingIndex(roll(9)); break;
        case 8: roll(4) ? void() : graphic->SetEnabled(!graphic->GetEnabled()); break;
        case 9: rectangle.SetLocalEulerAngles({0, 0, static_cast<float>(roll(4) * 30)}); break;
        case 10:
            // A group may lie below the object that is to move, and moving into it would close a
            // ring. One time in nine the object gets no parent and so leaves its canvas.
            if (Transform* to = anyGroup(); !to->IsChildOf(rectangle)) rectangle.SetParent(roll(9) ? to : nullptr, roll(2));
            break;
        // Runs from -0.2 to 0.8, so values below zero are tried as well.
        default: group->alpha = roll(2) ? 1 : part() - 0.2f;
        }
    };
    for (int step = 0; step < 600; ++step) {
        for (int i = 0; i <= step % 3; ++i) change(*objects[static_cast<size_t>(roll(count))]);
        if (step % 50 == 49) UseScreen(size + roll(2), size);
        const std::vector<std::byte> changed = Draw();
        // The first picture must be drawn before this, as marking wipes out what the canvases had
        // kept. Inactive ones are marked too. Every step thus starts from canvases just made anew,
        // and a difference comes from the one to three changes of its own step or from the new
        // screen size.
        for (const Canvas* each : FindObjectsOfType<Canvas>(true)) each->GetContent().MarkHierarchy();
        ASSERT_EQ(CountDifferences(changed, Draw(), 1), 0u) << "step " << step;
    }
}

TEST_F(CanvasTest, LettersStayOnWholePixelsWhenTheScreenGrows) {
    const Canvas& canvas = MakeCanvas();
    auto& text = *SceneObject::Make("Text", canvas.transform)->AddComponent<UI::Text>();
    text.SetFont(Font::BuiltIn());
    text.SetText("Hill");
    text.GetRectTransform()->SetSizeDelta({60, 40});
    Draw();
    UseScreen(65, 65); // its middle lies on half a pixel now
    const std::vector<std::byte> followed = Draw();
    // Forces the text to be made anew. The picture must equal the one where it only followed the
    // larger screen.
    text.MarkAll();
    EXPECT_EQ(CountDifferences(followed, Draw(), 1), 0u);
}

TEST_F(CanvasTest, CellsWrapInTheFrameInWhichTheirParentNarrows) {
    RectTransform& list = MakeRect(MakeCanvas(), {0, 0, 205, 10});
    auto& grid = *list.sceneObject->AddComponent<UI::GridLayoutGroup>();
    grid.SetCellSize({10, 10});
    list.sceneObject->AddComponent<UI::ContentSizeFitter>()->SetVerticalFit(UI::ContentSizeFitter::FitMode::PreferredSize);
    RectTransform* last = nullptr;
    for (int i = 0; i < 200; ++i) last = &MakeRect(list, {});
    const auto expect = [&](float width, float height, const Vector2& lastPosition) {
        // Only the width is set; the height stays what the fitter made it, and a single frame must
        // bring it up to date.
        list.SetSizeDelta({width, list.GetSizeDelta().y});
        Frame::Run();
        EXPECT_EQ(list.GetRect().height, height);
        EXPECT_EQ(last->GetAnchoredPosition(), lastPosition) << "of the last cell's middle, from the upper left corner";
    };
    expect(205, 100, {195, -95});
    // 75 hold 7 cells a row, so 200 cells need 29 rows, 290 high. 28 full rows take 196, which
    // leaves the last cell fourth in its row: its middle is at 3 * 10 + 5 = 35 and -(28 * 10 + 5)
    // = -285.
    expect(75, 290, {35, -285});
    expect(10, 2000, {5, -1995});
}

TEST_F(CanvasTest, AWindowThatSizesItselfLaysOutTheRowsThatAreThereNow) {
    RectTransform& window = MakeRect(MakeCanvas(), {0, 0, 100, 100});
    window.sceneObject->AddComponent<UI::ContentSizeFitter>();
    RectTransform& list = MakeRect(window, {0, 0, 100, 100});
    list.sceneObject->AddComponent<UI::GridLayoutGroup>()->SetCellSize({10, 10});
    const RectTransform& gone = MakeRect(list, {});
    Frame::Run();
    DestroyNow(gone.sceneObject);
    const RectTransform& row = MakeRect(list, {});
    // Called without a frame between, and for the window, not the list whose rows changed. If the
    // ended row still counted, the new one would land in the second cell, at 15 instead of 5.
    UI::LayoutRebuilder::ForceRebuildLayoutImmediate(window);
    EXPECT_EQ(row.GetAnchoredPosition(), Vector2(5, -5));
}

} // namespace Engine
