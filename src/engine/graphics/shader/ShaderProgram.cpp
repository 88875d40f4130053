#include "engine/graphics/shader/ShaderProgram.h"

#include "engine/graphics/Texture.h"
#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/DefaultTextures.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/GraphicsBuffer.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Engine {

namespace {

struct UniformType {
    GLenum name;
    uint8_t columns, rows;
    bool isWhole;
};
constexpr UniformType uniformTypes[] = {
    {GL_FLOAT, 1, 1, false},      {GL_FLOAT_VEC2, 1, 2, false}, {GL_FLOAT_VEC3, 1, 3, false}, {GL_FLOAT_VEC4, 1, 4, false},
    {GL_FLOAT_MAT2, 2, 2, false}, {GL_FLOAT_MAT3, 3, 3, false}, {GL_FLOAT_MAT4, 4, 4, false}, {GL_INT, 1, 1, true},
    {GL_INT_VEC2, 1, 2, true},    {GL_INT_VEC3, 1, 3, true},    {GL_INT_VEC4, 1, 4, true},    {GL_BOOL, 1, 1, true},
};

struct SamplerType {
    GLenum name, target;
    bool isCompared;
};
constexpr SamplerType samplerTypes[] = {
    {GL_SAMPLER_2D, GL_TEXTURE_2D, false},         {GL_SAMPLER_2D_ARRAY, GL_TEXTURE_2D_ARRAY, false}, {GL_SAMPLER_3D, GL_TEXTURE_3D, false},
    {GL_SAMPLER_CUBE, GL_TEXTURE_CUBE_MAP, false}, {GL_SAMPLER_2D_SHADOW, GL_TEXTURE_2D, true},
};
constexpr GLenum imageTypes[] = {GL_IMAGE_2D, GL_IMAGE_2D_ARRAY, GL_IMAGE_3D};

constexpr unsigned firstOwnBlock = 2; // after those that every pass finds
constexpr uint32_t largestBlock = 16384;

// Looks names up in several sets at once. The ids have to rise from call to call.
class Search {
public:
    explicit Search(const ShaderProgram::Sources& sources) {
        for (const ShaderValues* source : sources)
            if (source && !source->All().empty()) rest[count++] = {source, source->All()};
    }

    const ShaderValues::Value* Find(int id, bool (*fits)(const ShaderValues::Value&), const ShaderValues** owner = nullptr) {
        for (size_t i = 0; i < count; ++i) {
            auto& [set, values] = rest[i];
            size_t passed = 0;
            while (passed < values.size() && values[passed].id < id) ++passed;
            values = values.subspan(passed);
            if (values.empty() || values[0].id != id || !fits(values[0])) continue;
            if (owner) *owner = set;
            return &values[0];
        }
        return nullptr;
    }

private:
    std::array<std::pair<const ShaderValues*, std::span<const ShaderValues::Value>>, ShaderProgram::mostSources> rest;
    size_t count = 0;
};

using Value = ShaderValues::Value;
bool IsNumbers(const Value& value) { return value.kind == Value::Kind::Numbers; }
bool IsTexture(const Value& value) { return value.kind == Value::Kind::Texture && (value.object || !value.object.Address()); }
bool IsBuffer(const Value& value) {
    return (value.kind == Value::Kind::Buffer || value.kind == Value::Kind::ConstantBuffer) && value.object;
}

std::string NameOf(std::string_view active) { return std::string(active.substr(0, active.find('['))); }

GLuint CompileStage(const ShaderProgram::Stage& stage) {
    const GLuint shader = glCreateShader(stage.kind);
    const char* text = stage.text.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    return shader;
}

// What the compiler said, if anything.
std::string LogOf(GLuint object, decltype(glGetShaderiv) get, decltype(glGetShaderInfoLog) getLog) {
    GLint size = 0;
    get(object, GL_INFO_LOG_LENGTH, &size);
    std::string log(static_cast<size_t>(std::max(size, 1)), '\0');
    getLog(object, size, &size, log.data());
    return log.resize(static_cast<size_t>(size)), log;
}

} // namespace

std::unique_ptr<ShaderProgram> ShaderProgram::Compile(std::span<const Stage> stages, const ShaderText& text, const std::string& name) {
    const GLuint program = glCreateProgram();
    std::string messages;
    for (const Stage& stage : stages) {
        const GLuint shader = CompileStage(stage);
        messages += LogOf(shader, glGetShaderiv, glGetShaderInfoLog);
        glAttachShader(program, shader);
        glDeleteShader(shader); // lives on with the program
    }
    GLint isLinked = GL_FALSE;
    glLinkProgram(program);
    glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (isLinked || messages.empty()) messages += LogOf(program, glGetProgramiv, glGetProgramInfoLog);
    if (!messages.empty()) {
        const std::string line = "[Shader]" + name + ": " + text.NameFiles(messages);
        isLinked ? Debug::LogWarning(line) : Debug::LogError(line);
    }
    if (isLinked) return std::unique_ptr<ShaderProgram>(new ShaderProgram(program));
    glDeleteProgram(program);
    return nullptr;
}

ShaderProgram::ShaderProgram(unsigned handle) : handle(handle) {
    CardState::UseProgram(handle);
    objectStartLocation = glGetUniformLocation(handle, "ObjectStart");
    FindUniforms();
    FindBlocks();
    std::ranges::sort(inputs, {}, &Input::id);
}

ShaderProgram::~ShaderProgram() {
    CardState::ProgramGone(handle);
    glDeleteProgram(handle);
}

void ShaderProgram::AddInput(Input::Kind kind, std::string_view name, size_t index) {
    inputs.push_back({kind, ShaderNames::Id(name), static_cast<uint32_t>(index)});
}

void ShaderProgram::FindUniforms() {
    GLint active = 0;
    glGetProgramiv(handle, GL_ACTIVE_UNIFORMS, &active);
    for (GLint i = 0; i < active; ++i) {
        char text[256];
        GLint count;
        GLenum type;
        glGetActiveUniform(handle, static_cast<GLuint>(i), sizeof(text), nullptr, &count, &type, text);
        const int location = glGetUniformLocation(handle, text);
        const std::string name = NameOf(text);
        if (location < 0 || location == objectStartLocation) continue; // the members of blocks have none
        if (const auto known = std::ranges::find(uniformTypes, type, &UniformType::name); known != std::end(uniformTypes)) {
            const auto size = static_cast<uint32_t>(known->columns * known->rows * count);
            Uniform uniform{
                location, known->columns, known->rows, known->isWhole, static_cast<uint32_t>(numbers.size()), static_cast<uint32_t>(count)};
            if (name.ends_with("_TexelSize")) uniform.sizedTexture = ShaderNames::Id(name.substr(0, name.size() - 10));
            if (name.ends_with("_ST")) uniform.otherwise = {1, 1, 0, 0};
            if (name == "Lightmap_HDR") uniform.otherwise = {2, 1, 0, 0};
            numbers.resize(numbers.size() + size);
            AddInput(Input::Kind::Uniform, name, uniforms.size());
            uniforms.push_back(uniform);
        } else if (const auto sampler = std::ranges::find(samplerTypes, type, &SamplerType::name); sampler != std::end(samplerTypes)) {
            const auto unit = static_cast<unsigned>(samplers.size());
            glUniform1i(location, static_cast<GLint>(unit));
            AddInput(Input::Kind::Sampler, name, unit);
            samplers.push_back({unit, sampler->target, sampler->isCompared});
        } else if (std::ranges::count(imageTypes, type)) {
            GLint unit;
            glGetUniformiv(handle, location, &unit);
            AddInput(Input::Kind::Image, name, images.size());
            images.push_back({static_cast<unsigned>(unit)});
        } else
            Debug::LogError("[Shader]" + name + " has a type that values cannot have");
    }
}

void ShaderProgram::FindBlocks() {
    for (const GLenum kind : {GL_UNIFORM_BLOCK, GL_SHADER_STORAGE_BLOCK}) {
        const bool isStorage = kind == GL_SHADER_STORAGE_BLOCK;
        GLint active = 0;
        glGetProgramInterfaceiv(handle, kind, GL_ACTIVE_RESOURCES, &active);
        for (GLuint i = 0; i < static_cast<GLuint>(active); ++i) {
            char name[256];
            glGetProgramResourceName(handle, kind, i, sizeof(name), nullptr, name);
            const GLenum wanted = GL_BUFFER_BINDING;
            GLint place = 0;
            glGetProgramResourceiv(handle, kind, i, 1, &wanted, 1, nullptr, &place);
            if (!isStorage) {
                if (std::string_view(name) == "Objects" || std::string_view(name) == "View") continue;
                place = static_cast<GLint>(firstOwnBlock + blocks.size());
                glUniformBlockBinding(handle, i, static_cast<GLuint>(place));
            }
            AddInput(Input::Kind::Block, name, blocks.size());
            blocks.push_back({static_cast<unsigned>(place), isStorage});
        }
    }
}

void ShaderProgram::ReadState(const PassState& otherwise, std::span<const ShaderText::StateName> names) {
    state = stateOtherwise = otherwise;
    for (const auto& [part, id] : names) {
        inputs.push_back({Input::Kind::State, id, static_cast<uint32_t>(stateParts.size())});
        stateParts.push_back(part);
    }
    std::ranges::sort(inputs, {}, &Input::id);
}

void ShaderProgram::Use(const Sources& sources) {
    CardState::UseProgram(handle);
    decltype(seen) versions;
    for (size_t i = 0; i < mostSources; ++i) versions[i] = sources[i] ? sources[i]->Version() : 0;
    versions[mostSources] = DeviceTexture::changes;
    if (versions != seen) {
        seen = versions;
        Look(sources);
    }
    BindTextures();
    BindBuffers();
}

void ShaderProgram::SetObjectStart(int start) {
    if (objectStart != start) glUniform1i(objectStartLocation, objectStart = start);
}

void ShaderProgram::Look(const Sources& sources) {
    Search search(sources);
    for (const Input& input : inputs) {
        const ShaderValues* owner = nullptr;
        switch (input.kind) {
        case Input::Kind::Uniform: {
            Uniform& uniform = uniforms[input.index];
            const Value* value = search.Find(input.id, IsNumbers, &owner);
            if (value)
                SetUniform(uniform, owner->Numbers(*value));
            else if (uniform.sizedTexture) {
                const Value* sized = Search(sources).Find(uniform.sizedTexture, IsTexture);
                const auto* texture = sized ? static_cast<const Texture*>(sized->object.Get()) : nullptr;
                const auto width = static_cast<float>(texture ? texture->width : 1),
                           height = static_cast<float>(texture ? texture->height : 1);
                SetUniform(uniform, std::array{1 / width, 1 / height, width, height});
            } else
                SetUniform(uniform, uniform.otherwise);
            break;
        }
        case Input::Kind::Sampler: {
            Sampler& sampler = samplers[input.index];
            const Value* value = search.Find(input.id, IsTexture);
            sampler.texture = value ? static_cast<Texture*>(value->object.Get()) : nullptr;
            sampler.otherwise = value                                   ? value->otherwise
                                : sampler.target == GL_TEXTURE_CUBE_MAP ? DefaultTexture::Black
                                                                        : DefaultTexture::White;
            break;
        }
        case Input::Kind::Image: {
            const Value* value = search.Find(input.id, IsTexture);
            images[input.index].texture = value ? static_cast<Texture*>(value->object.Get()) : nullptr;
            images[input.index].level = value ? static_cast<int>(value->first) : 0;
            break;
        }
        case Input::Kind::Block: {
            Block& block = blocks[input.index];
            const Value* value = search.Find(input.id, IsBuffer);
            block.buffer = value ? static_cast<GraphicsBuffer*>(value->object.Get()) : nullptr;
            block.offset = value ? value->first : 0;
            block.size = value ? value->count : 0;
            break;
        }
        case Input::Kind::State: {
            const Value* value = search.Find(input.id, IsNumbers, &owner);
            const StatePart part = stateParts[input.index];
            state[part] = value && value->count ? owner->Numbers(*value)[0] : stateOtherwise[part];
            break;
        }
        }
    }
}

// Vectors take four numbers of the value, matrices sixteen, whatever part of them the shader declares.
void ShaderProgram::SetUniform(Uniform& uniform, std::span<const float> value) {
    const auto [location, columns, rows, isWhole, first, count, sizedTexture, otherwise] = uniform;
    const uint32_t size = columns * rows, step = size == 1 ? 1 : columns == 1 ? 4 : 16;
    bool isChanged = false;
    for (uint32_t element = 0, to = first; element < count; ++element)
        for (uint32_t column = 0; column < columns; ++column)
            for (uint32_t row = 0; row < rows; ++row, ++to) {
                const uint32_t from = element * step + column * 4 + row;
                const float number = from < value.size() ? value[from] : 0;
                isChanged |= numbers[to] != number;
                numbers[to] = number;
            }
    if (!isChanged) return;

    const auto elements = static_cast<GLsizei>(count);
    const float* floats = &numbers[first];
    if (isWhole) {
        static std::vector<GLint> whole;
        whole.resize(size * count);
        std::transform(floats, floats + whole.size(), whole.begin(), [](float number) { return Maths::ToInt(number); });
        constexpr decltype(&glUniform1iv) set[] = {glUniform1iv, glUniform2iv, glUniform3iv, glUniform4iv};
        set[rows - 1](location, elements, whole.data());
    } else if (columns == 1) {
        constexpr decltype(&glUniform1fv) set[] = {glUniform1fv, glUniform2fv, glUniform3fv, glUniform4fv};
        set[rows - 1](location, elements, floats);
    } else {
        constexpr decltype(&glUniformMatrix2fv) set[] = {glUniformMatrix2fv, glUniformMatrix3fv, glUniformMatrix4fv};
        set[rows - 2](location, elements, GL_FALSE, floats);
    }
}

void ShaderProgram::BindTextures() {
    for (const Sampler& sampler : samplers) {
        const DeviceTexture* texture = sampler.texture ? &sampler.texture->OnCard() : nullptr;
        if (!texture || texture->Target() != sampler.target || texture->IsCompared() != sampler.isCompared)
            texture = &DefaultTextures::Get(sampler.target, sampler.isCompared, sampler.otherwise);
        CardState::BindTexture(sampler.unit, sampler.target, texture->Handle());
    }
    for (const Image& image : images) {
        if (!image.texture) continue;
        const DeviceTexture& texture = image.texture->OnCard();
        const bool isLayered = texture.Target() != GL_TEXTURE_2D;
        glBindImageTexture(image.unit, texture.Handle(), image.level, isLayered, 0, GL_READ_WRITE, texture.Format().internal);
    }
}

void ShaderProgram::BindBuffers() {
    for (const Block& block : blocks) {
        const GLenum target = block.isStorage ? GL_SHADER_STORAGE_BUFFER : GL_UNIFORM_BUFFER;
        const GraphicsBuffer& buffer = block.buffer ? *block.buffer : GraphicsBuffer::Zeros();
        if (block.isStorage || !block.offset)
            glBindBufferBase(target, block.place, buffer.Handle());
        else
            glBindBufferRange(target, block.place, buffer.Handle(), block.offset, largestBlock);
    }
}

} // namespace Engine
