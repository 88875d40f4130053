/*
 * Pins down small helpers by exact results: values read from and written to text, numbers appended
 * to strings, collections, copies of meshes, versions of manifests and layer names. Where there is
 * a reader and a writer, values go through both and must come back equal; elsewhere the expected
 * text or value is spelled out, so a change of format or rounding shows here. The tests need no
 * common fixture, but layer names are shared state and must be set before they are looked up.
 */
#include "core/extensions/AssetExtensions.h"
#include "core/extensions/CollectionExtensions.h"
#include "core/extensions/TextExtensions.h"
#include "core/extensions/ValueExtensions.h"
#include "core/scene/GameLayers.h"
#include "engine/object/text/Format.h"

#include <gtest/gtest.h>

using namespace Kestrom;

namespace {

TEST(ValueExtensions, ReadWhatIsWritten) {
    const Vector3 vector{1.5f, 2, -3};
    const Rect rect{1, 2, 3, 4};
    const Bounds box{{1, 2, 3}, {0.5f, 0.5f, 0.5f}};
    EXPECT_EQ(Vector3Extensions::Parse(ToText(vector)), vector);
    EXPECT_EQ(Vector2Extensions::Parse("(1, 2)"), (Vector2{1, 2}));
    EXPECT_EQ(Vector4Extensions::Parse("(1,2,3,4)"), (Vector4{1, 2, 3, 4}));
    EXPECT_EQ(RectExtensions::Parse(ToText(rect)), rect);
    EXPECT_EQ(BoundsExtensions::Parse(ToText(box)), box) << "the extents are half sizes";
    // Quaternions are read more loosely than vectors: either kind of bracket will do, blanks are
    // optional, and what follows the fourth number is ignored.
    for (std::string_view text : {"(0, 1, 0, 0)", "[0,1,0,0]", "(0, 1, 0, 0, more)"})
        EXPECT_EQ(QuaternionExtensions::Parse(text), (Quaternion{0, 1, 0, 0})) << text;

    // Vectors need both brackets, the exact count of numbers and nothing after the end, not even a
    // blank.
    for (std::string_view bad : {"", "(", "()", "(1, 2)", "(1, x, 3)", "(1, 2, 3, 4)", "1, 2, 3", "(1, 2, 3) "})
        EXPECT_FALSE(Vector3Extensions::TryParse(bad)) << bad;
    EXPECT_FALSE(RectExtensions::TryParse("(x:1, y:2, width:3, height:)"));
    // Rects need the names of their parts, so four bare numbers are refused. Parse throws where
    // TryParse returns nothing.
    EXPECT_THROW(RectExtensions::Parse("(1, 2, 3, 4)"), FormatError);
    for (std::string_view bad : {"", "(", "()", "(1, 2, 3)", "(1, 2, 3, x)"})
        EXPECT_THROW(QuaternionExtensions::Parse(bad), FormatError) << bad;
}

TEST(ValueExtensions, CurvesComeBackExactly) {
    // Values that suffer from short or careless output: a third, a very small number and an
    // infinite tangent. The 3 at the end is the tangent mode of the second key.
    AnimationCurve curve{
        {{0.1f, 1 / 3.0f, 0, std::numeric_limits<float>::infinity()}, {2, 1e-9f, -5, 0, 3}}, WrapMode::Loop, WrapMode::PingPong};
    const std::string data = AnimationCurveExtensions::ToData(curve);
    // The data starts with the two wrap modes and the number of keys, followed by the numbers of
    // each key, here the time 0.1.
    EXPECT_TRUE(data.starts_with("2,4,2,0.1")) << data;
    const auto back = AnimationCurveExtensions::TryParseFromData(data);
    ASSERT_TRUE(back);
    EXPECT_EQ(back->postWrapMode, WrapMode::PingPong);
    for (size_t i = 0; i < 2; ++i) {
        EXPECT_EQ(back->keys[i].time, curve.keys[i].time);
        EXPECT_EQ(back->keys[i].value, curve.keys[i].value);
        EXPECT_EQ(back->keys[i].outTangent, curve.keys[i].outTangent);
        EXPECT_EQ(back->keys[i].tangentMode, curve.keys[i].tangentMode);
    }
    // Refused are a missing count, a count without its keys, a negative one, a word among the
    // numbers, and numbers left over after the last key.
    for (std::string_view bad : {"", "2,4", "2,4,1", "2,4,-1", "2,4,1,0,0,0,x,0", "2,4,0,1"})
        EXPECT_FALSE(AnimationCurveExtensions::TryParseFromData(bad)) << bad;
}

TEST(ColorExtensions, ClampWhatIsNoNumber) {
    const float infinity = std::numeric_limits<float>::infinity();
    // NaN becomes 0, and the infinities go to the nearer end of the range from 0 to 1.
    EXPECT_EQ(ColorExtensions::Clamp({std::nanf(""), infinity, -infinity, 0.5f}), (Color{0, 1, 0, 0.5f}));
    // Only the colours are mixed; alpha stays that of the first argument.
    EXPECT_EQ(ColorExtensions::LerpRGB({0, 0, 0, 0.2f}, Color::white, 0.5f), (Color{0.5f, 0.5f, 0.5f, 0.2f}));
    EXPECT_FLOAT_EQ(ColorExtensions::Luminance(Color::green), 0.59f);
}

TEST(TextExtensions, AppendNumbersInPlace) {
    using StringBuilderExtensions::Concat;
    // The builder starts with a character of its own, so each result also shows that Concat
    // appends and does not replace.
    const auto text = [](auto... arguments) {
        std::string builder = "=";
        return Concat(builder, arguments...);
    };
    // The width counts digits without the sign, and the zeros go between the two.
    EXPECT_EQ(text(-5, 3), "=-005");
    EXPECT_EQ(text(255u, 0, '0', 16), "=FF");
    // The smallest int has no positive counterpart in its type, so negating it as an int would
    // overflow.
    EXPECT_EQ(text(std::numeric_limits<int>::min()), "=-2147483648");
    EXPECT_EQ(text(-0.5f, 2), "=-0.50");
    // Five decimals are the default, and rounding has to carry over into the whole part.
    EXPECT_EQ(text(1.999999f), "=2.00000");
    EXPECT_EQ(text(1.05f), "=1.05000");
    EXPECT_EQ(text(1000 / 60.0f), "=16.66667");
    // One decimal, with the whole part filled to three places by blanks after the sign. The half
    // in 7.25 is rounded away from zero.
    EXPECT_EQ(text(-7.25f, 1, 3, ' '), "=-  7.3");
    EXPECT_EQ(text(2.5f, 0, 2), "=03");
    std::string builder = "as it was";
    // A base of 17 is refused before anything is appended, so not even the minus sign is left in
    // the builder.
    EXPECT_THROW(Concat(builder, -1, 0, '0', 17), std::invalid_argument);
    EXPECT_EQ(builder, "as it was");

    // The length of 6 is given because the text holds a zero character, at which a plain literal
    // would end.
    EXPECT_EQ(StringExtensions::ToLiteral(std::string_view("a\t\"\0\\'", 6)), "a\\t\\\"\\0\\\\\\'");
}

TEST(CollectionExtensions, KeepWhatTheyShould) {
    // The first of equal elements stays, in its old place.
    EXPECT_EQ(ArrayExtensions::RemoveDuplicate(std::vector<std::string>{"b", "a", "b", "c", "a"}),
              (std::vector<std::string>{"b", "a", "c"}));
    std::vector<int> numbers(100);
    for (int i = 0; i < 100; ++i) numbers[i] = i;
    auto shuffled = numbers;
    ListExtensions::Shuffle(shuffled);
    // A shuffle may return the old order, but with 100 numbers the chance is one in 100!.
    EXPECT_NE(shuffled, numbers);
    EXPECT_TRUE(std::ranges::is_permutation(shuffled, numbers));

    std::map<int, int> squares{{1, 1}, {2, 4}, {3, 9}};
    DictionaryExtensions::RemoveAll(squares, [](int key, int value) { return key == 1 || value == 9; });
    EXPECT_EQ(squares, (std::map<int, int>{{2, 4}}));
}

TEST(CollectionExtensions, DictionariesAreStoredAsTheirPairs) {
    using Prices = SerializableDictionary<std::string, int>;
    Prices prices, copy;
    prices["bread"] = 3, prices["ale"] = 2;
    // BeforeStore fills the list of pairs, which is the one field that gets copied below, as
    // storing would do it. AfterRestore makes the dictionary from that list.
    prices.BeforeStore();
    const Field& data = FieldsOf<Prices>().at(0);
    data.type->assign(data.In(&copy), data.In(&prices));
    // Must be gone afterwards, since restoring replaces the entries and does not add to them.
    copy["old"] = 1;
    copy.AfterRestore();
    EXPECT_EQ(copy.size(), 2u);
    EXPECT_EQ(copy["ale"], 2);
    // A list can hold a key twice, a dictionary cannot, so this is refused and neither value is
    // silently dropped.
    copy.data = {{"ale", 1}, {"ale", 2}};
    EXPECT_THROW(copy.AfterRestore(), std::invalid_argument);
}

TEST(AssetExtensions, DuplicatedMeshesKeepTheirParts) {
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->name = "Tree";
    mesh->SetVertices(std::array<Vector3, 4>{{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}}});
    mesh->SetSubMeshCount(2);
    mesh->SetTriangles(std::array{0, 2, 1}, 0);
    mesh->SetTriangles(std::array{1, 2, 3}, 1);
    const Ref<Mesh> copy = MeshExtensions::Duplicate(*mesh);
    // Emptying the first mesh shows that the copy has vertices and indices of its own.
    mesh->Clear();
    EXPECT_EQ(copy->name, "Tree (Clone)");
    EXPECT_EQ(copy->GetVertexCount(), 4);
    EXPECT_EQ(copy->GetIndices(1), (std::vector{1, 2, 3}));
}

TEST(AssetExtensions, TellVersionsAndAlpha) {
    Ref<AssetBundleManifest> manifest = New<AssetBundleManifest>();
    EXPECT_EQ(AssetBundleManifestExtension::CalculateVersion(*manifest), "018D");
    manifest->bundles = {{"a", "900150983cd24fb0d6963f7d28e17f72", {}}};
    const std::string version = AssetBundleManifestExtension::CalculateVersion(*manifest);
    // Changes a single digit of one hash, from 1 to 0, which must be enough for another version.
    manifest->bundles[0].hash[3] = '0';
    EXPECT_NE(AssetBundleManifestExtension::CalculateVersion(*manifest), version);

    Ref<Texture2D> texture = New<Texture2D>();
    EXPECT_TRUE(Texture2DExtensions::HasAlpha(*texture));
    texture->format = TextureFormat::RFloat;
    EXPECT_FALSE(Texture2DExtensions::HasAlpha(*texture));
    // Gives up both references first, so that the sweep no longer finds them held here.
    texture = nullptr, manifest = nullptr;
    Objects::Sweep();
}

TEST(GameLayers, AreWhatTheirNamesSay) {
    using Client::GameLayers;
    // Has to come first, as the lookups below go by the names it sets.
    GameLayers::Name();
    // Some names differ from their constants, such as FlyCollider and FlyCollision, so the text
    // has to be checked and cannot be derived from the constant.
    EXPECT_EQ(LayerMask::NameToLayer("FlyCollider"), GameLayers::FlyCollision);
    EXPECT_EQ(LayerMask::NameToLayer("UICG"), GameLayers::UICg);
    EXPECT_EQ(LayerMask::NameToLayer("SmallBuilding"), GameLayers::SmallBuilding);
    EXPECT_EQ(LayerMask::NameToLayer("Invisible"), GameLayers::Invisible);
    EXPECT_EQ(LayerMask::LayerToName(GameLayers::Water), "Water");
}

} // namespace
