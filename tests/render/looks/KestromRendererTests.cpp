/*
 * Runs whole frames and checks which material each KestromRenderer leaves on its engine renderer.
 * The tests change keywords, queues, material lists or effects on the companion, call Frame::Run
 * and read the shared material back, since changes show there only after a frame. Rain and Cloud
 * form a small effect: Cloud picks renderers by position and leads to the Rain that its static
 * pointer names, so that pointer must be set before a cloud is used. The last tests try the
 * keyword set by itself and a BatchRenderer that joins a template material with a texture.
 */
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/SceneManager.h"
#include "render/looks/BatchRenderer.h"
#include "render/looks/KestromRenderer.h"
#include "render/looks/RenderEffectManager.h"
#include "support/pictures/PictureTest.h"

namespace Kestrom {

// Wets what stands in its rain.
struct Rain : RenderEffectManager {
    int questions = 0;

private:
    // Adds 1 to what the block holds already, so after a frame _Wet tells how many clouds took
    // effect: two clouds give 2.
    void SetupRendererEffect(KestromRenderer&, RenderEffect&, ShaderKeywords& keywords, std::optional<PropertyBlock>& block) override {
        keywords.SetKeyword(ShaderKeywords::TintColor);
        if (!block) block.emplace();
        block->SetFloat("_Wet", block->GetFloat("_Wet") + 1);
    }
    // Without this reset _Wet would go on growing with each setup, and one cloud would no longer
    // mean 1.
    void SetupRendererStart(KestromRenderer&, ShaderKeywords&, std::optional<PropertyBlock>& block) override { block.reset(); }
};

class Cloud : public RenderEffect {
    ENGINE_TYPE(Cloud, RenderEffect)

public:
    static inline Rain* rain = nullptr;
    bool isStatic = true;

    bool IsStatic() const override { return isStatic; }
    RenderEffectManager& EffectManager() const override { return *rain; }
    // The bound is strict: things at -1 and 1 are rained on, the one at 6 stays dry.
    bool IsTakeEffect(const KestromRenderer& renderer) const override {
        ++rain->questions;
        return renderer.transform->GetPosition().x < 5;
    }
};
ENGINE_DESCRIBE(Cloud) {}

struct KestromRendererTest : PictureTest {
    const Ref<Material> paint = New<Material>(*Shader::Find("VukStandard"));
    Camera& camera = MakeCamera({0, 0, -10}, {});

    // All companions get the same paint, so a drawn material that differs from it was made for its
    // look.
    KestromRenderer& Make(float x = 0) {
        SceneObject& thing = MakeThing(PrimitiveType::Cube, {x, 0, 0});
        auto& companion = *thing.AddComponent<KestromRenderer>();
        companion.materials = {paint};
        return companion;
    }
    static Material* DrawnBy(KestromRenderer& companion) { return companion.GetEngineRenderer()->GetSharedMaterial(); }
};

TEST_F(KestromRendererTest, EqualLooksShareTheirMaterial) {
    KestromRenderer &a = Make(-1), &b = Make(1);
    Frame::Run();
    // Counted once a frame has run, so that the later + 1 is the one material both share, and the
    // return to this number shows that it has gone.
    const size_t before = Objects::Count();
    EXPECT_EQ(DrawnBy(a), paint.Get());

    for (KestromRenderer* one : {&a, &b}) one->SetKeyword(ShaderKeywords::Rim);
    Frame::Run();
    EXPECT_NE(DrawnBy(a), paint.Get());
    EXPECT_EQ(DrawnBy(a), DrawnBy(b));
    EXPECT_EQ(DrawnBy(a)->GetShaderKeywords(), std::vector<std::string>{"ENABLE_RIM"});
    EXPECT_EQ(Objects::Count(), before + 1);
    // Both still have Rim, but a queue of its own makes the looks unequal, and b needs a second
    // material.
    b.renderQueue = 2400;
    Frame::Run();
    EXPECT_EQ(DrawnBy(b)->GetRenderQueue(), 2400);
    EXPECT_NE(DrawnBy(a), DrawnBy(b));
    b.UnsetKeyword(ShaderKeywords::Rim);
    Frame::Run();
    EXPECT_TRUE(DrawnBy(b)->GetShaderKeywords().empty());

    a.UnsetKeyword(ShaderKeywords::Rim);
    // With -1 the companion asks for no queue of its own; as its keywords are empty too, paint
    // itself is drawn again.
    b.renderQueue = -1;
    Frame::Run();
    EXPECT_EQ(DrawnBy(a), paint.Get());
    EXPECT_EQ(DrawnBy(b), paint.Get());
    EXPECT_EQ(Objects::Count(), before);
    a.SetKeyword(ShaderKeywords::Rim);
    Frame::Run();
    EXPECT_NE(DrawnBy(a), paint.Get()) << "made again";

    a.materials = {nullptr, paint};
    Frame::Run();
    EXPECT_EQ(DrawnBy(a), nullptr);
    a.materials.clear();
    a.GetEngineRenderer()->SetSharedMaterial(paint.Get());
    Frame::Run();
    EXPECT_EQ(DrawnBy(a), paint.Get()) << "left alone without a list";
}

TEST_F(KestromRendererTest, EffectsApplyWhereTheySay) {
    Rain rain;
    Cloud::rain = &rain;
    Cloud& cloud = *SceneObject::Make("Cloud")->AddComponent<Cloud>();
    KestromRenderer &house = Make(-1), &goose = Make(1), &dry = Make(6);
    // A static renderer keeps to the static clouds that it found at first. The late cloud
    // therefore wets only the goose, while switching the known one off and on still takes the
    // house from 1 to 0 and back.
    house.isStatic = true;
    const auto expect = [&](float wetHouse, float wetGoose) {
        Frame::Run();
        for (const auto& [one, wet] : {std::pair(&house, wetHouse), std::pair(&goose, wetGoose)}) {
            EXPECT_EQ(one->GetPropertyBlock().GetFloat("_Wet"), wet);
            EXPECT_EQ(DrawnBy(*one) != paint.Get(), wet > 0);
        }
        EXPECT_EQ(DrawnBy(dry), paint.Get());
    };
    expect(1, 1);
    Cloud& late = *SceneObject::Make("Cloud")->AddComponent<Cloud>();
    expect(1, 2); // the house has looked round already
    cloud.SetEnabled(false);
    expect(0, 1);
    cloud.SetEnabled(true);
    expect(1, 2);

    DestroyNow(&cloud);
    DestroyNow(&late);
    // Set back before the frame, so that 0 afterwards proves that destroyed clouds are no longer
    // asked.
    rain.questions = 0;
    expect(0, 0);
    EXPECT_EQ(rain.questions, 0);
    const Ref<SceneObject> shower = SceneObject::Make("Shower");
    // The object is off while isStatic changes, so the cloud starts out as a moving one. Such a
    // cloud reaches even the static house that has looked round long ago.
    shower->SetActive(false);
    shower->AddComponent<Cloud>()->isStatic = false;
    shower->SetActive(true);
    expect(1, 1);
    DestroyNow(shower.Get());
}

TEST_F(KestromRendererTest, KeywordsAreASet) {
    ShaderKeywords keywords, others;
    keywords.SetKeyword(31);
    keywords.SetKeyword(0);
    others.SetKeyword(5);
    // The set is now 0, 5 and 31; toggling 31, which is in it, takes it out and leaves 0 and 5.
    keywords.Merge(others);
    keywords.ToggleKeyword(31);
    std::vector<int> numbers;
    for (const int keyword : keywords) numbers.push_back(keyword);
    EXPECT_EQ(numbers, (std::vector{0, 5}));
    EXPECT_TRUE(keywords.HasKeyword(0));
    keywords.UnsetKeyword(5);
    keywords.ToggleKeyword(0);
    EXPECT_TRUE(keywords.IsEmpty());
    // Numbers end at 31. The next one leaves the set empty and brings one complaint.
    keywords.SetKeyword(32);
    EXPECT_TRUE(keywords.IsEmpty());
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
}

TEST_F(KestromRendererTest, ATemplateTakesAnotherPicture) {
    const Ref<Texture2D> picture = New<Texture2D>(1, 1);
    picture->name = "Bark";
    paint->name = "Tree";
    const auto make = [&](bool hasCompanion) {
        // Off until both fields are filled, so the batch first wakes with its template and its
        // picture in place.
        SceneObject& tree = MakeThing(PrimitiveType::Cube, {});
        tree.SetActive(false);
        if (hasCompanion) tree.AddComponent<KestromRenderer>();
        auto& batch = *tree.AddComponent<BatchRenderer>();
        for (const auto& [name, object] :
             {std::pair<const char*, Object*>("templateMaterial", paint.Get()), {"mainTexture", picture.Get()}}) {
            // The fields are found by name in the type's description and set through it, not by
            // direct access.
            const Field* field = BatchRenderer::StaticType().FindField(name);
            field->type->set(field->In(&batch), object);
        }
        tree.SetActive(true);
        Frame::Run();
        return tree.GetComponent<Renderer>()->GetSharedMaterial();
    };
    for (const bool hasCompanion : {false, true}) {
        const Material* material = make(hasCompanion);
        EXPECT_EQ(material->name, "Tree:Bark (Engine.Texture2D)");
        EXPECT_EQ(material->GetMainTexture(), picture.Get());
    }
}

} // namespace Kestrom
