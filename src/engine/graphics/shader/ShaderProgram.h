#pragma once

#include "engine/graphics/shader/ShaderText.h"
#include "engine/graphics/shader/ShaderValues.h"

#include <memory>

namespace Engine {

struct UniformType;

// A compiled variant of a pass, or a kernel. It finds its values by name and sends the card those that have changed since its last use.
class ShaderProgram {
public:
    // Where values come from, the first hit counts. Some may be null.
    static constexpr size_t mostSources = 6;
    using Sources = std::array<const ShaderValues*, mostSources>;
    struct Stage {
        unsigned kind; // in OpenGL's words
        std::string text;
    };

    // Null if it does not compile, which is logged with the place in the files and the given name.
    static std::unique_ptr<ShaderProgram> Compile(std::span<const Stage> stages, const ShaderText& text, const std::string& name);
    // For tools: why it does not compile, with the places in the files; empty if it does.
    static std::string FindErrors(std::span<const Stage> stages, const ShaderText& text);
    ~ShaderProgram();

    std::vector<int> InputNames() const; // ids of all that it reads by name
    void Use(const Sources& sources);
    void SetObjectStart(int start);
    const PassState& State() const { return state; } // after `Use`
    // Reads the state from these properties. `otherwise` holds where they have no value.
    void ReadState(const PassState& otherwise, std::span<const ShaderText::StateName> names);

private:
    using Value = ShaderValues::Value;
    struct Uniform {
        const UniformType* type;
        int location;
        uint32_t count;       // elements of an array
        uint32_t first;       // among `numbers`
        int sizedTexture = 0; // of `_MainTex_TexelSize`: the id of `_MainTex`
        std::array<float, 4> otherwise{};
    };
    struct Sampler {
        unsigned unit, target; // in OpenGL's words
        bool isCompared;
        Texture* texture = nullptr;
        DefaultTexture otherwise = DefaultTexture::White;
    };
    struct Image {
        unsigned unit;
        Texture* texture = nullptr;
        int level = 0;
    };
    struct Block {
        unsigned binding;
        bool isStorage;
        GraphicsBuffer* buffer = nullptr;
        uint32_t offset = 0;
    };
    struct Input { // all that is found by name, in the order of the ids
        enum class Kind : uint8_t { Uniform, Sampler, Image, Block, State } kind;
        int id;
        uint32_t index;
    };

    const unsigned handle;
    int objectStartLocation = -1, objectStart = 0;
    std::vector<Input> inputs;
    std::vector<Uniform> uniforms;
    std::vector<Sampler> samplers;
    std::vector<Image> images;
    std::vector<Block> blocks;
    std::vector<float> numbers; // of all uniforms, as the card knows them
    std::vector<StatePart> stateParts;
    PassState state, stateOtherwise;
    std::array<uint64_t, mostSources + 1> seen{}; // versions of the sources and of all textures when values were last looked up

    explicit ShaderProgram(unsigned handle);
    void FindUniforms();
    void AddUniform(const std::string& name, unsigned type, int location, int count);
    void FindBlocks(unsigned kind);
    void AddInput(Input::Kind kind, std::string_view name, size_t index);

    void LookUp(const Sources& sources);
    std::span<const float> NumbersOf(const Uniform& uniform, const Sources& sources) const; // where no value was found
    void Set(const Uniform& uniform, std::span<const float> value);
    void BindTextures() const;
    void BindBuffers() const;
};

} // namespace Engine
