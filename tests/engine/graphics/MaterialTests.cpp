/*
 * Tests how materials store, copy and blend their values, and how a collection compiles chosen
 * shader variants in advance. The fixture's shader declares a queue and three properties, and the
 * tests compare what a material was given with what it takes from there. The last test listens to
 * the log to learn which variants were compiled.
 */
#include "support/pictures/GraphicsTest.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/ShaderVariantCollection.h"
#include "engine/graphics/Texture2D.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Instantiate.h"

namespace Engine {

struct MaterialTest : GraphicsTest {
    const Ref<Shader> shader = FullScreen(
        "@queue 2450\n@property _Color color 1 0.5 0 1\n@property _MainTex texture2D white\n@property _Level float 3", "color = vec4(1);");
    const Ref<Material> material = New<Material>(*shader);
};

TEST_F(MaterialTest, ReadsWhatIsSetElseWhatIsDeclared) {
    EXPECT_EQ(material->GetColor(), (Color{1, 0.5f, 0, 1}));
    EXPECT_TRUE(material->HasProperty("_Level") && !material->HasProperty("_Other"));
    EXPECT_EQ(material->GetRenderQueue(), 2450);
    // The declared white is a default for the shader and not a texture that was set.
    EXPECT_EQ(material->GetMainTexture(), nullptr);
    // This is 2 to the power of 24, up to which a float holds every whole number exactly.
    material->SetInt("_Other", 16777216);
    material->SetTextureOffset("_MainTex", {0.5f, 0.25f});
    const Ref<Texture2D> texture = New<Texture2D>(1, 1);
    material->SetMainTexture(texture.Get());
    material->SetRenderQueue(3000);
    // Without a shader the declared values are gone, while those that were set stay. The colour
    // was never set, so it falls back to clear.
    material->SetShader(nullptr);
    EXPECT_EQ(material->GetInt("_Other"), 16777216);
    EXPECT_EQ(material->GetTextureScale("_MainTex"), Vector2::one);
    // Scale comes first, then offset, both in one vector.
    EXPECT_EQ(material->GetVector("_MainTex_ST"), (Vector4{1, 1, 0.5f, 0.25f}));
    EXPECT_EQ(material->GetMainTexture(), texture.Get());
    EXPECT_EQ(material->GetRenderQueue(), 3000);
    EXPECT_EQ(material->GetColor(), Color::clear);
}

TEST_F(MaterialTest, CopiesAreIndependent) {
    const Matrix4x4 matrix = Matrix4x4::Translate({1, 2, 3});
    material->name = "Wall";
    material->SetMatrix("_Place", matrix);
    material->SetColor(Color::red);
    // Given out of order on purpose, as they are read back sorted.
    material->SetShaderKeywords({"B", "A"});
    material->SetRenderQueue(2501);
    const Ref<Material> copy = New<Material>(*material), clone = Instantiate(material);
    // Changes the original after copying, so a shared value would show up in the copies.
    material->SetColor(Color::green);
    material->DisableKeyword("A");
    for (const Ref<Material>& other : {copy, clone}) {
        EXPECT_EQ(other->GetColor(), Color::red);
        EXPECT_EQ(other->GetMatrix("_Place"), matrix);
        EXPECT_EQ(other->GetShaderKeywords(), (std::vector<std::string>{"A", "B"}));
        EXPECT_EQ(other->GetRenderQueue(), 2501);
        EXPECT_EQ(other->GetShader(), shader.Get());
    }
    EXPECT_EQ(copy->name + clone->name, "WallWall(Clone)");
}

TEST_F(MaterialTest, BlendsWhatBothHave) {
    const Ref<Material> other = New<Material>(*shader);
    other->SetFloat("_Level", 5);
    other->SetFloat("_Alone", 1);
    // The material is both a source and the result. It never set its level, so the declared 3 and
    // the other's 5 give 4.
    material->Lerp(*material, *other, 0.5f);
    EXPECT_EQ(material->GetFloat("_Level"), 4) << "from the declared value";
    EXPECT_FALSE(material->HasProperty("_Alone"));
}

// Each variant is logged when it is compiled.
TEST_F(MaterialTest, WarmsExactlyTheListedVariants) {
    // Static, because the lambda becomes a plain function pointer and cannot capture anything.
    static std::vector<std::string> compiled;
    const Delegate<void(const std::string&, const std::string&, LogType)> listen =
        +[](const std::string& text, const std::string&, LogType) { compiled.push_back(text); };
    Debug::messageReceived += listen;
    const Ref<Shader> lamp = New<Shader>("@shader Lamp\n@pass Shine\n@keywords ON BRIGHT\n@vertex\nvoid main() { gl_Position = "
                                         "vec4(Position, 1.0); }\n@fragment\nout vec4 color;\nvoid main() { color = vec4(1.0); }");
    const Ref<RenderTexture> target = Target(4, 4);
    const Ref<ShaderVariantCollection> collection = New<ShaderVariantCollection>();
    EXPECT_TRUE(collection->Add({lamp, "Shine", {"ON"}}));
    EXPECT_FALSE(collection->Add({lamp, "Shine", {"ON"}}));
    // This keyword is not in the shader's own list, and yet it makes a variant of its own.
    EXPECT_TRUE(collection->Add({lamp, "Shine", {"SKINNED"}}));
    // A keyword that is on globally must not slip into the warmed variants, and warming has to
    // leave it on.
    Shader::Globals().EnableKeyword("BRIGHT");
    collection->WarmUp();
    EXPECT_TRUE(Shader::Globals().IsKeywordEnabled("BRIGHT"));
    Shader::Globals().DisableKeyword("BRIGHT");
    // The listener takes in all messages, so a single extra variant would fail this.
    EXPECT_EQ(compiled, (std::vector<std::string>{"[Shader]Lamp Shine ON", "[Shader]Lamp Shine SKINNED"}));
    EXPECT_EQ(Pixel(*target, 2, 2), (Color32{0, 0, 0, 0})) << "they draw nothing";
    Debug::messageReceived -= listen;

    // An equal description is enough to find the entry, and of the two one is left.
    EXPECT_TRUE(collection->Remove({lamp, "Shine", {"ON"}}));
    EXPECT_EQ(collection->GetCount(), 1);
}

} // namespace Engine
