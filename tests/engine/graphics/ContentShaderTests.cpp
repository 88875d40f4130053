/*
 * Builds the shipped content into a package and checks the shaders in it. The package is built and
 * opened once for the suite, then ForEach loads the shaders from it. Passes are compiled in the
 * keyword combinations that Combinations picks, and NameCheck compares the inputs that each
 * program reads with the declared properties and the known names. Some paths are relative, so the
 * tests have to run from the folder that holds content and tests.
 */
#include "engine/graphics/Shader.h"
#include "engine/graphics/shader/ShaderPass.h"
#include "support/pictures/GraphicsTest.h"

#include "builder/Build.h"
#include "engine/content/Resources.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/graphics/ComputeShader.h"
#include "support/TemporaryFolder.h"

#include <set>
#include <sstream>

namespace Engine {

// The shaders that ship with the client, built as for players.
struct ContentShaderTest : GraphicsTest {
    static void SetUpTestSuite() {
        const TemporaryFolder folder;
        const std::string content = std::filesystem::absolute("content");
        FileWriter::Write(folder / "project.json",
                          R"({ "company": "Us", "product": "Test", "version": "1", "roots": [")" + content + "\"] }");
        Builder::Build build({.project = folder.path, .out = folder / "out"});
        ASSERT_TRUE(build.Run()) << testing::PrintToString(build.mistakes.Errors());
        ASSERT_TRUE(Resources::Open(folder / "out/package/resources"));
    }

    // Loading an asset as another type is expected to give null, which lets one walk serve both
    // Shader and ComputeShader.
    template <class T> static void ForEach(const std::function<void(T&)>& visit) {
        for (const std::string& path : Resources::Bundle().GetAllAssetNames())
            if (path.starts_with("assets/shaders/"))
                if (const Ref<T> shader = Resources::Bundle().LoadAsset<T>(path)) visit(*shader);
    }

    // Few keywords in every combination; of many none, each alone, all, and all but one.
    static std::set<uint64_t> Combinations(size_t keywords) {
        std::set<uint64_t> combinations;
        // Bit i stands for keyword i. 3 keywords give all = 7 and 8 combinations; 10 give 1 + 1 +
        // 10 + 10 = 22 instead of 1024. No keywords leave the single combination 0. The shift
        // needs fewer than 64 keywords.
        const uint64_t all = (uint64_t{1} << keywords) - 1;
        if (keywords <= 8)
            for (uint64_t on = 0; on <= all; ++on) combinations.insert(on);
        else
            for (size_t i = 0; i < keywords; ++i) combinations.insert({0, all, uint64_t{1} << i, all & ~(uint64_t{1} << i)});
        return combinations;
    }
};

// What each program reads has to be declared, found by every pass, or listed here as set by code. Anything else is a slip of the pen, which
// nobody would notice: it reads 0.
struct NameCheck {
    std::set<std::string, std::less<>> known, unknown;

    NameCheck() {
        std::istringstream lines(Files::Read("tests/engine/graphics/NamesSetByCode.txt"));
        for (std::string name; lines >> name;) known.insert(name);
        for (const char* name : {"Lightmap", "Lightmap_HDR", "SpecCube0", "SpecCube1"}) known.insert(name);
        for (const std::string cube : {"SpecCube0", "SpecCube1"})
            for (const char* part : {"_HDR", "_BoxMin", "_BoxMax", "_ProbePosition"}) known.insert(cube + part);
    }
    // Unknown names are gathered rather than reported here, so that one run lists them together.
    void Look(const ShaderProgram& program, const ShaderValues& declared) {
        for (const int id : program.InputNames()) {
            const std::string& name = ShaderNames::Name(id);
            if (!declared.Find(id) && !known.contains(name) && !name.ends_with("_ST") && !name.ends_with("_TexelSize"))
                unknown.insert(name);
        }
    }
};

TEST_F(ContentShaderTest, EveryPassAndKernelCompilesAndReadsKnownNames) {
    NameCheck names;
    size_t programs = 0;
    ForEach<Shader>([&](Shader& shader) {
        const ShaderText text = ShaderText::Parse(shader.text);
        for (const ShaderText::SubShader& subShader : text.subShaders)
            for (const ShaderText::Pass& passText : subShader.passes) {
                const auto check = [&](uint64_t keywords, bool followsBones = false) {
                    ShaderPass pass(text, passText, shader.Defaults()); // would keep a gigabyte of programs
                    const ShaderProgram* program = pass.Variant(keywords, followsBones);
                    if (!program) return; // which was logged and fails the test
                    names.Look(*program, shader.Defaults());
                    ++programs;
                };
                for (const uint64_t keywords : Combinations(passText.keywords.size())) check(keywords);
                // Bones are tried with no keyword on, which adds one program to a pass rather than
                // doubling their number.
                check(0, true);
            }
    });
    ForEach<ComputeShader>([&](ComputeShader& shader) {
        // Kernels are checked without declared values, so a name they read has to be in the known
        // list or have an accepted ending.
        for (int i = 0; i < shader.GetKernelCount(); ++i, ++programs)
            if (const ShaderProgram* program = shader.GetKernel(i)) names.Look(*program, {});
    });
    // Without a lower bound the test would pass if no shader were found, as unknown would then be
    // empty too.
    EXPECT_GT(programs, 1500u);
    EXPECT_EQ(names.unknown, (decltype(names.unknown)()));
}

TEST_F(ContentShaderTest, ShadersAreFoundByTheNameThatTheyState) {
    const Shader* shader = Shader::Find("VukStandard");
    ASSERT_TRUE(shader);
    EXPECT_EQ(Shader::Find("VukStandard"), shader);
    EXPECT_FALSE(Shader::Find("scene/Standard"));
}

} // namespace Engine
