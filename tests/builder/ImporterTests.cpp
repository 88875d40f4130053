/*
 * Builds small projects and checks what pictures, sounds, texts, fonts and shaders turn into. A
 * test writes sources under assets, some with .import files for their settings, then runs Build
 * and loads the results by name from the bundle main. Build has to come before Load, and mistakes
 * holds what it complained about. The expected values can be worked out by hand from tiny inputs,
 * and some checks pack several numbers into one, such as width * 10 + levels.
 */
#include "builder/ProjectFolder.h"
#include "engine/audio/AudioClip.h"
#include "engine/content/TextAsset.h"
#include "engine/graphics/ComputeShader.h"
#include "engine/graphics/Cubemap.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture3D.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/graphics/shader/ShaderPass.h"
#include "engine/ui/text/Font.h"
#include "ui/binding/UITables.h"

using namespace Engine;

namespace {

using ImporterTest = ProjectFolder;

// Plain numbers can be compared with lists of ints and are readable when a test fails.
std::vector<int> Bytes(std::span<const std::byte> bytes) {
    std::vector<int> numbers;
    for (std::byte byte : bytes) numbers.push_back(static_cast<int>(byte));
    return numbers;
}

TEST_F(ImporterTest, PicturesStandOnTheirFeetWithLevelsOfTheirLight) {
    const std::vector<Pixel> pixels = {{255, 0, 0, 255}, {0, 0, 0, 255}, {0, 255, 0, 1}, {0, 0, 255, 1}};
    WritePicture("assets/colour.png", 2, pixels);
    WritePicture("assets/data.png", 2, pixels);
    // Holds for the whole folder. The settings of data.png are laid over these, so it mirrors but
    // keeps the Point filter.
    Write("assets/folder.import", R"({ "Texture2D": { "wrapMode": "Clamp", "filterMode": "Point" } })");
    Write("assets/data.png.import", R"({ "Texture2D": { "linear": true, "wrapMode": "Mirror" } })");
    ASSERT_TRUE(Build()) << mistakes;
    const auto colour = Load<Texture2D>("main", "colour"), data = Load<Texture2D>("main", "data");
    EXPECT_EQ(colour->width * 10 + colour->mipmapCount, 22);
    // Half of the light of one channel in four pixels is 137, not 64.
    EXPECT_EQ(Bytes(colour->GetRawTextureData()),
              (std::vector{0, 255, 0, 1, 0, 0, 255, 1, 255, 0, 0, 255, 0, 0, 0, 255, 137, 137, 137, 128}));
    // After the 16 bytes of the 2x2 level comes the smallest one. Linear data is averaged as it
    // is: 255 / 4 rounds to 64, and alpha is (255 + 255 + 1 + 1) / 4 = 128.
    EXPECT_EQ(Bytes(data->GetRawTextureData().subspan(16)), (std::vector{64, 64, 64, 128}));
    EXPECT_TRUE(colour->wrapMode == TextureWrapMode::Clamp && data->wrapMode == TextureWrapMode::Mirror &&
                data->filterMode == FilterMode::Point);
}

TEST_F(ImporterTest, SpritesAreTheWholePictureOrCutOut) {
    WritePicture("assets/whole.png", 4, std::vector<Pixel>(8));
    WritePicture("assets/sheet.png", 4, std::vector<Pixel>(8));
    Write("assets/sheet.png.import",
          R"({ "sprites": { "arrow": [0, 0, 1, 1], "box": [1, 0, 2, 2] }, "Sprite": { "border": [1, 2, 3, 4] } })");
    Write("assets/table.prefab", R"({ "components": [{ "ObjectRefTable": { "binds": [
        { "Name": "picture", "Asset": "./whole.png" }, { "Name": "sprite", "Asset": "./whole.png#whole" }] } }] })");
    ASSERT_TRUE(Build()) << mistakes;
    const auto whole = Load<Sprite>("main", "whole");
    EXPECT_EQ(whole->rect, (Rect{0, 0, 4, 2}));
    EXPECT_EQ(whole->texture, Load<Texture2D>("main", "whole"));
    const Ref<SceneObject> table = Load<SceneObject>("main", "table");
    // The path alone means the texture; #whole picks the sprite out of the same picture.
    EXPECT_EQ(table->GetComponent<Client::ObjectRefTable>()->Find("picture"), whole->texture.Get());
    EXPECT_EQ(table->GetComponent<Client::ObjectRefTable>()->Find("sprite"), whole.Get());
    const auto parts = AssetBundle::FindOpen("main")->LoadAssetWithSubAssets("sheet", Sprite::StaticType());
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_EQ(parts[0]->name + parts[1]->name, "arrowbox");
    EXPECT_EQ(static_cast<Sprite&>(*parts[1]).rect, (Rect{1, 0, 2, 2}));
    EXPECT_EQ(static_cast<Sprite&>(*parts[1]).border, Vector4(1, 2, 3, 4));
}

TEST_F(ImporterTest, CubeMapsAndVolumesAreCutFromOnePicture) {
    std::vector<Pixel> squares;
    // Red holds the column and green the row, so a pixel tells where it was cut from.
    for (uint8_t y = 0; y < 2; ++y)
        for (uint8_t x = 0; x < 12; ++x) squares.push_back({x, y, 0, 0});
    WritePicture("assets/sky.png", 12, squares);
    Write("assets/sky.png.import", R"({ "Cubemap": { "mipmaps": false } })");
    WritePicture("assets/fog.png", 12, squares);
    Write("assets/fog.png.import", R"({ "Texture3D": { "depth": 3, "linear": true } })");
    ASSERT_TRUE(Build()) << mistakes;
    const auto sky = Load<Cubemap>("main", "sky");
    EXPECT_EQ(sky->width * 100 + sky->height * 10 + sky->mipmapCount, 221);
    // A face has 2 * 2 pixels of 4 bytes, so the second starts at 16. It has columns 2 and 3, with
    // the top row first, unlike the volume below.
    EXPECT_EQ(Bytes(sky->GetRawTextureData().subspan(16, 16)), (std::vector{2, 0, 0, 0, 3, 0, 0, 0, 2, 1, 0, 0, 3, 1, 0, 0}))
        << "the second face";
    const auto fog = Load<Texture3D>("main", "fog");
    EXPECT_EQ(fog->width * 1000 + fog->height * 100 + fog->depth * 10 + fog->mipmapCount, 4233);
    // A slice takes 4 * 2 * 4 = 32 bytes, so this is column 4 of the lower row.
    EXPECT_EQ(Bytes(fog->GetRawTextureData().subspan(32, 4)), (std::vector{4, 1, 0, 0})) << "the second slice, from the bottom up";
    // The three levels are 4x2x3, 2x1x1 and 1x1x1.
    EXPECT_EQ(fog->GetRawTextureData().size(), 4u * (4 * 2 * 3 + 2 + 1));
}

TEST_F(ImporterTest, SoundsKeepTheirSamples) {
    const auto wave = [](uint16_t format, uint16_t channels, uint16_t bits, const std::string& samples) {
        const uint32_t frequency = 8000, bytesPerSecond = frequency * channels * bits / 8, size = static_cast<uint32_t>(samples.size());
        const uint16_t frame = channels * bits / 8;
        std::string file = "RIFF----WAVEfmt ";
        const auto add = [&](auto value) { file.append(reinterpret_cast<const char*>(&value), sizeof(value)); };
        add(uint32_t{16}), add(format), add(channels), add(frequency), add(bytesPerSecond), add(frame), add(bits);
        // A chunk to be passed over. Its length says 3 but a pad byte follows, and a reader that
        // forgets it would not find the data chunk.
        file += "LIST\3", file += std::string("\0\0\0abc\0", 7); // of odd length
        file += "data", add(size);
        return file + samples;
    };
    Write("assets/eight.wav", wave(1, 2, 8, std::string("\x80\xFF\0\x81", 4)));
    Write("assets/wide.wav", wave(1, 1, 24, std::string("\0\1\2\0\xFF\xFF", 6)));
    Write("assets/float.wav", wave(3, 1, 32, std::string("\0\0\x80\xBF\0\0\0\x40", 8))); // -1, 2
    using namespace std::string_literals;
    // The s suffix keeps the zero bytes, at the first of which a plain literal would end. Channels
    // and frequency stand in the first header; the last page holds the count, 0x100000 = 1048576.
    const std::string vorbis = "OggS--------------------"
                               "\x01vorbis\0\0\0\0\x02\x80\xBB\0\0--"s +
                               std::string(1000, '-') +
                               "OggS\0\4\0\0\x10\0\0\0\0\0--"s; // 48 kHz, 2^20 samples: long enough to stay a stream
    Write("assets/music.ogg", vorbis);
    ASSERT_TRUE(Build()) << mistakes;
    const auto samples = [&](const char* name) {
        const auto held = Load<AudioClip>("main", name)->Samples();
        return std::vector<int>(held.begin(), held.end());
    };
    // Eight bits are unsigned around 0x80, so 0xFF gives 127 * 256 and 0 gives -32768.
    EXPECT_EQ(samples("eight"), (std::vector{0, 127 * 256, -32768, 256}));
    // The lowest of three bytes is dropped: 00 01 02 becomes 0x0201 = 513.
    EXPECT_EQ(samples("wide"), (std::vector{513, -1}));
    // Floats are scaled by 32767, and 2 is held at the upper end.
    EXPECT_EQ(samples("float"), (std::vector{-32767, 32767}));
    const auto eight = Load<AudioClip>("main", "eight");
    // Four bytes in two channels are two samples, as they are counted per channel.
    EXPECT_EQ(eight->samples * 10 + eight->channels, 22);
    EXPECT_EQ(eight->frequency, 8000);
    const auto music = Load<AudioClip>("main", "music");
    EXPECT_EQ(std::to_string(music->channels) + " " + std::to_string(music->frequency) + " " + std::to_string(music->samples),
              "2 48000 1048576");
    EXPECT_TRUE(music->isVorbis);
    EXPECT_EQ(music->GetBytes().size(), vorbis.size());
}

TEST_F(ImporterTest, FilesFontsAndCatalogsAreTexts) {
    Write("assets/a.bytes", std::string_view("\0\1\n", 3));
    Write("assets/b.font", "truetype/wqy/wqy-microhei.ttc\n");
    Write("assets/c.po", "msgid \"yes\"\nmsgstr \"ja\"\n");
    Write("assets/d.psd", "no source");
    ASSERT_TRUE(Build()) << mistakes;
    EXPECT_EQ(Load<TextAsset>("main", "a")->GetText(), std::string("\0\1\n", 3));
    // Needs this font on the machine that runs the test; the .font file names it by its path below
    // /usr/share/fonts.
    EXPECT_EQ(Load<Font>("main", "b")->GetBytes().size(), std::filesystem::file_size("/usr/share/fonts/truetype/wqy/wqy-microhei.ttc"));
    // A compiled gettext catalog starts with 0x950412DE, here with the lowest byte first.
    EXPECT_TRUE(Load<TextAsset>("main", "c")->GetText().starts_with("\xDE\x12\x04\x95"));
    EXPECT_FALSE(AssetBundle::FindOpen("main")->Contains("d"));
}

TEST_F(ImporterTest, ShadersTakeInTheirTextsOnceAStage) {
    Write("assets/shaders/lib/Shared.glsl", "float both;\n");
    Write("assets/shaders/lib/Stage.glsl", "@keywords ON\n@include lib/Shared.glsl\nfloat stage;\n");
    Write("assets/Wall.shader", R"(@shader Test/Wall   // found under this name
@include lib/Shared.glsl
@pass
@vertex
@include lib/Stage.glsl
@include lib/Stage.glsl
void main() {}
@fragment
@include lib/Stage.glsl
void main() {}
)");
    Write("assets/Sum.shader", "@compute Test/Sum\n@kernel Main\nlayout(local_size_x = 1) in;\nvoid main() {}\n");
    ASSERT_TRUE(Build()) << mistakes;
    const auto wall = Load<Shader>("main", "wall");
    EXPECT_EQ(wall->name, "Test/Wall");
    const auto count = [&](std::string_view word) {
        int found = 0;
        for (size_t at = 0; (at = wall->text.find(word, at)) != std::string::npos; ++at) ++found;
        return found;
    };
    EXPECT_EQ(count("float both;"), 1) << "what all passes have is not taken in again";
    // Once in the vertex stage, though asked for twice there, and once in the fragment stage.
    EXPECT_EQ(count("float stage;"), 2);
    EXPECT_EQ(wall->GetPass(0)->Keywords(), std::vector{ShaderNames::Id("ON")});
    EXPECT_EQ(Load<ComputeShader>("main", "sum")->GetKernelCount(), 1);

    Write("assets/Wall.shader",
          "@shader Test/Wall\n@pass\n@vertex\nvoid main() {}\n@fragment\n@keywords ON\nvoid main() {\n#ifdef ON\nx;\n#endif\n}\n");
    // The x stands behind #ifdef ON, so it is found only if the shader is also tried with that
    // keyword. The line is counted in the .shader file, where x; is the ninth.
    EXPECT_FALSE(Build());
    EXPECT_EQ(mistakes, "assets/Wall.shader:9: error: `x' undeclared\n");
    Write("assets/Wall.shader", "@shader Test/Wall\n@include lib/None.glsl\n");
    Write("assets/Sum.shader", "@compute Test/Sum\n@kernal Main\n");
    EXPECT_FALSE(Build());
    // One build reports both files, Sum before Wall.
    EXPECT_EQ(mistakes, "assets/Sum.shader:2: there is no line @kernal\nassets/Wall.shader:2: there is no lib/None.glsl\n");
}

} // namespace
