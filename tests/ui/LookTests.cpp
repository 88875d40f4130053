/*
 * Builds icons, texts and soft masks on one canvas and checks what they are drawn with: one test
 * compares a picture, the others compare material pointers, keywords and object counts. Effects
 * are components added to a graphic and show in its drawing material, while a mask or a grey
 * switch replaces the material set on the graphic itself. Order matters throughout: a mask is set
 * up while its object is inactive, and it is told to reset its graphics once its children are
 * there.
 */
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/text/Text.h"
#include "support/pictures/UiTest.h"
#include "ui/binding/BooleanBinds.h"
#include "ui/binding/UITables.h"
#include "ui/controls/ButtonCompanions.h"
#include "ui/effects/MaterialEffects.h"
#include "ui/effects/SoftMask.h"
#include "ui/touch/UIBlock.h"
#include "ui/windows/UIGrey.h"

using namespace Kestrom;
using Client::SoftMask;
using Client::SoftMaskable;

namespace {

struct LookTest : UiTest {
    Canvas& canvas = MakeCanvas();

    UI::Image& AddIcon(const Component& parent, const Vector2& place, float size = 40) {
        UI::Image& image = MakeImage(parent, {place.x, place.y, size, size});
        image.SetSprite(MakeSprite());
        return image;
    }
    template <class T> T& Add(UI::Graphic& graphic) { return *graphic.sceneObject->AddComponent<T>(); }
    // The object stays inactive until both components and the source material are in place, so
    // whatever runs on activation finds a complete mask. Children come later, so callers follow up
    // with ResetGraphics.
    static SoftMask& MakeMask(const Component& parent, const Rect& rect) {
        RectTransform& area = MakeRect(parent, rect);
        area.sceneObject->SetActive(false);
        auto& mask = *area.sceneObject->AddComponent<SoftMask>();
        mask.sourceMaterial = New<Material>(*Shader::Find("Vuk/UIDefault"));
        const Ref<Texture2D> slope = New<Texture2D>(2, 1, TextureFormat::RGBA32, false);
        slope->SetPixels(std::array{Color::white, Color{0.3f, 0.3f, 0.3f, 1}});
        // Clamping keeps samples at one end of the two-pixel slope from blending with the pixel at
        // the other end.
        slope->wrapMode = TextureWrapMode::Clamp;
        slope->Apply();
        mask.sourceMaterial->SetTexture("_ClipTex", slope.Get());
        area.sceneObject->AddComponent<SoftMaskable>();
        area.sceneObject->SetActive(true);
        return mask;
    }
    // Effects show up here. The mask test reads GetMaterial instead, since masks and grey switches
    // exchange that one.
    static Material* Shown(UI::Graphic& graphic) { return graphic.MaterialForDrawing(); }
};

TEST_F(LookTest, IconsAreGreyBlurredAndGlowing) {
    UseScreen(260, 120);
    AddIcon(canvas, {10, 70});
    Add<UIGrayscale>(AddIcon(canvas, {60, 70})).SetGrayScale(255);
    Add<UIGrayscale>(AddIcon(canvas, {110, 70})).SetGrayScale(128);
    Add<UIBlur>(AddIcon(canvas, {160, 70})).SetBlur(2);
    auto& glow = Add<UIOverlayTexture>(AddIcon(canvas, {210, 70}));
    glow.SetColorMode(ColorModeEnum::Additive);
    const Ref<Texture2D> light = New<Texture2D>(2, 2, TextureFormat::RGBA32, false);
    // With two pixels to a row, the left column is coloured and the right one black. Black adds
    // nothing in additive mode, so the glow fades out towards the right.
    light->SetPixels(std::array{Color{0, 0.6f, 0, 1}, Color::black, Color{0, 0.6f, 0.6f, 1}, Color::black});
    light->Apply();
    glow.SetOverlayTexture(light.Get());

    auto& words = Make<UI::Text>(canvas, {10, 10, 90, 50});
    words.SetText("Gold");
    words.SetFontSize(40);
    words.SetColor({0.8f, 0.6f, 0.2f, 1});
    Add<UIInnerBevel>(words).SetBevelDirectionAndDepth({1, -1});
    SoftMask& mask = MakeMask(canvas, {110, 10, 140, 50}); // icons keep their looks below soft edges
    AddIcon(mask, {0, 5});
    Add<UIGrayscale>(AddIcon(mask, {50, 5})).SetGrayScale(255);
    Add<UIBlur>(AddIcon(mask, {100, 5})).SetBlur(2);
    // The icons were added after the mask had become active, so it has to take them in now.
    mask.GetComponent<SoftMaskable>()->ResetGraphics();
    Frame::Run();
    Frame::Run();
    ExpectPicture("Looks");
}

TEST_F(LookTest, ThoseWhoLookAlikeShareAMaterial) {
    UI::Image &one = AddIcon(canvas, {}), &other = AddIcon(canvas, {});
    auto &first = Add<UIGrayscale>(one), &second = Add<UIGrayscale>(other);
    // A grey effect whose value was never set leaves the shared default material in place.
    EXPECT_EQ(Shown(one), UI::Graphic::DefaultMaterial());
    // The share is the part of the colour that remains, 1 - value / 255: 128 gives 127 / 255 =
    // 0.498 and 255 gives 0. Full grey also has a keyword of its own.
    const auto expect = [&](int value, const char* keyword, float share) {
        first.SetGrayScale(value);
        EXPECT_TRUE(Shown(one)->IsKeywordEnabled(keyword)) << value;
        EXPECT_NEAR(Shown(one)->GetFloat("_GrayLerp"), share, 0.001f);
    };
    expect(128, "UIEFFECT_GRAYSCALE_LERP", 0.498f);
    expect(255, "UIEFFECT_GRAYSCALE", 0);
    // One past the highest value counts as no grey at all.
    first.SetGrayScale(256);
    EXPECT_EQ(Shown(one), UI::Graphic::DefaultMaterial());
    first.SetGrayScale(100);
    second.SetGrayScale(100);
    // Equal settings must lead to the very same object, not to two equal ones.
    EXPECT_EQ(Shown(one), Shown(other));
    auto &near = Add<UIInnerBevel>(one), &far = Add<UIInnerBevel>(other);
    near.SetHighlightColor({0.5f, 0, 0, 1});
    far.SetHighlightColor({0.500001f, 0, 0, 1});
    EXPECT_EQ(Shown(one), Shown(other)) << "no eye tells these apart";
    // Now only the other icon has a bevel, so they may no longer share.
    near.SetEnabled(false);
    EXPECT_NE(Shown(one), Shown(other));
}

// The first window may fill caches that stay, so its count is the measure. 21 more windows follow,
// and a single object left behind by each would raise the last count by 21.
TEST_F(LookTest, ClosedWindowsLeaveNothingBehind) {
    const auto open = [&] {
        RectTransform& window = MakeRect(canvas, {0, 0, 60, 60});
        SoftMask& mask = MakeMask(window, {0, 0, 60, 60});
        for (int i = 0; i < 4; ++i) {
            UI::Image& icon = AddIcon(mask, {});
            // Greys of 0, 50, 100 and 150 keep the four icons from sharing one material.
            Add<UIGrayscale>(icon).SetGrayScale(50 * i);
            Add<UIBlur>(icon).SetBlur(1);
            // The Ref ends with this statement, so the test itself has no hold on the texture.
            Add<UIOverlayTexture>(icon).SetOverlayTexture(New<Texture2D>(2, 2, TextureFormat::RGBA32, false).Get());
        }
        mask.GetComponent<SoftMaskable>()->ResetGraphics();
        Frame::Run();
        Frame::Run();
        DestroyNow(window.sceneObject);
        Frame::Run();
        // Sweeping comes after the extra frame, so that what this frame lets go is gone before the
        // count.
        Objects::Sweep();
        return Material::StaticType().AllObjects().size() + Texture2D::StaticType().AllObjects().size();
    };
    const size_t once = open();
    for (int i = 0; i < 20; ++i) open();
    EXPECT_EQ(open(), once);
}

// Whatever the order in which they come and go.
TEST_F(LookTest, GraphicsGetTheirOwnMaterialsBack) {
    SoftMask& mask = MakeMask(canvas, {0, 0, 60, 60});
    UI::Image &plain = AddIcon(mask, {}), &special = AddIcon(mask, {}), &excluded = AddIcon(mask, {});
    const Ref<Material> own = New<Material>(*Shader::Find("Vuk/UIDefault")), grey = New<Material>(*Shader::Find("UI/Effect"));
    // Set before the mask takes its graphics, so the mask has to remember this material and hand
    // it back at the end.
    special.SetMaterial(own.Get());
    excluded.sceneObject->AddComponent<Client::ExcludeSoftMask>();
    mask.GetComponent<SoftMaskable>()->ResetGraphics();
    EXPECT_TRUE(plain.GetMaterial()->IsKeywordEnabled("ENABLE_SOFT_CLIP"));
    // All masked graphics wear one material, whatever they had before.
    EXPECT_EQ(special.GetMaterial(), plain.GetMaterial());
    EXPECT_EQ(excluded.GetMaterial(), UI::Graphic::DefaultMaterial());
    UI::Image& removed = AddIcon(mask, {});
    mask.GetComponent<SoftMaskable>()->ResetGraphics();
    mask.GetComponent<SoftMaskable>()->RemoveGraphics(removed);
    EXPECT_EQ(removed.GetMaterial(), UI::Graphic::DefaultMaterial());
    // The copy is made while its model wears the mask's material, yet it must end up with the
    // default one.
    const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(plain.sceneObject), mask.transform); // as lists make rows
    mask.GetComponent<SoftMaskable>()->ResetGraphics();
    const Ref<SceneObject> other = Instantiate(Ref<SceneObject>(mask.sceneObject), canvas.transform);
    EXPECT_NE(other->GetComponentInChildren<UI::Image>()->GetMaterial(), plain.GetMaterial()) << "it has an area of its own";

    Make<UIBlock>(canvas, {}); // has none
    auto& switcher = *canvas.sceneObject->AddComponent<Client::UIGrey>();
    // Without a material there is nothing to switch to, so the switch stays off.
    switcher.SetIsGrey(true, nullptr);
    EXPECT_FALSE(switcher.GetIsGrey());
    switcher.SetIsGrey(true, grey.Get());
    EXPECT_EQ(special.GetMaterial(), grey.Get());
    // Copied while grey, from a graphic that was masked before: two layers lie over its own
    // material.
    const Ref<SceneObject> greyCopy = Instantiate(Ref<SceneObject>(special.sceneObject), canvas.transform);
    Frame::Run(); // it has left the mask
    auto& second = *greyCopy->AddComponent<Client::UIGrey>();
    second.SetIsGrey(true, grey.Get());
    // The inner switch goes off while the outer one is still on, so the grey has to stay.
    second.SetIsGrey(false, nullptr);
    EXPECT_EQ(greyCopy->GetComponent<UI::Image>()->GetMaterial(), grey.Get()) << "as the whole canvas";
    // A material set during the grey must survive the switching that follows.
    excluded.SetMaterial(own.Get());              // by scripts
    // Leaves the mask while grey and returns during the next grey, so the mask's material can't
    // simply be noted once and put back.
    plain.transform->SetParent(canvas.transform); // by a finger
    switcher.SetIsGrey(false, nullptr);
    switcher.SetIsGrey(true, grey.Get());
    plain.transform->SetParent(mask.transform);
    switcher.SetIsGrey(false, nullptr);
    EXPECT_TRUE(plain.GetMaterial()->IsKeywordEnabled("ENABLE_SOFT_CLIP")) << "back in the mask";
    switcher.SetIsGrey(true, grey.Get());
    // The mask ends below the grey: nothing changes at first, and when the grey goes the graphic's
    // own material must appear, not the mask's.
    mask.SetEnabled(false);
    EXPECT_EQ(special.GetMaterial(), grey.Get());
    switcher.SetIsGrey(false, nullptr);
    EXPECT_EQ(special.GetMaterial(), own.Get());
    EXPECT_EQ(greyCopy->GetComponent<UI::Image>()->GetMaterial(), own.Get());
    EXPECT_EQ(excluded.GetMaterial(), own.Get());
    EXPECT_EQ(copy->GetComponent<UI::Image>()->GetMaterial(), UI::Graphic::DefaultMaterial());
    EXPECT_EQ(plain.GetMaterial(), UI::Graphic::DefaultMaterial());
}

TEST_F(LookTest, ButtonsAndVariablesTurnThingsGrey) {
    UI::Image& icon = AddIcon(canvas, {});
    // Inactive until the transition knows its effect and both values.
    icon.sceneObject->SetActive(false);
    auto& button = Add<ButtonEx>(icon);
    auto& grey = Add<UIGrayscale>(icon);
    auto& transition = Add<ButtonTransition>(icon);
    transition.gryascale = &grey;
    transition.normalGray = 0;
    transition.disabledGray = 255;
    icon.sceneObject->SetActive(true);
    button.SetInteractable(false);
    // No frame runs in between, so the grey has to change within the call.
    EXPECT_EQ(grey.GetGrayScale(), 255);
    button.SetInteractable(true);
    EXPECT_EQ(grey.GetGrayScale(), 0);
}

} // namespace
