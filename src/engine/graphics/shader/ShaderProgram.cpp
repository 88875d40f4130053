/*
 * Links shader stages into a program, lists what it reads by name, and feeds it from up to six
 * sources. The constructor asks OpenGL for the uniforms and blocks and turns them into inputs
 * sorted by id; ReadState adds those of the pass state. Use makes the program current, looks the
 * inputs up again if a version has changed, and binds textures and buffers. Numbers pass through
 * Set, which keeps a copy of what the card holds and skips a uniform that stays the same.
 */
#include "engine/graphics/shader/ShaderProgram.h"

#include "engine/graphics/Texture.h"
#include "engine/graphics/device/CardState.h"
#include "engine/graphics/device/DefaultTextures.h"
#include "engine/graphics/device/GL.h"
#include "engine/graphics/device/GraphicsBuffer.h"
#include "engine/graphics/shader/ValueSearch.h"
#include "engine/platform/Debug.h"

#include <algorithm>
#include <cstring>

namespace Engine {

enum class Numbers : uint8_t { Real, Whole, Unsigned };

// A vector counts as one column, so more than one column means a matrix. Set chooses both the
// layout of the values and the OpenGL call from these fields.
struct UniformType {
    GLenum name;
    uint8_t columns, rows;
    Numbers numbers;
};

namespace {

using enum Numbers;
constexpr UniformType uniformTypes[] = {
    {GL_FLOAT, 1, 1, Real},
    {GL_FLOAT_VEC2, 1, 2, Real},
    {GL_FLOAT_VEC3, 1, 3, Real},
    {GL_FLOAT_VEC4, 1, 4, Real},
    {GL_FLOAT_MAT2, 2, 2, Real},
    {GL_FLOAT_MAT3, 3, 3, Real},
    {GL_FLOAT_MAT4, 4, 4, Real},
    {GL_INT, 1, 1, Whole},
    {GL_INT_VEC2, 1, 2, Whole},
    {GL_INT_VEC3, 1, 3, Whole},
    {GL_INT_VEC4, 1, 4, Whole},
    {GL_BOOL, 1, 1, Whole},
    {GL_UNSIGNED_INT, 1, 1, Unsigned},
    {GL_UNSIGNED_INT_VEC2, 1, 2, Unsigned},
    {GL_UNSIGNED_INT_VEC3, 1, 3, Unsigned},
    {GL_UNSIGNED_INT_VEC4, 1, 4, Unsigned},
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
// OpenGL promises uniform blocks of at least this many bytes. BindBuffers binds a range of this
// size, whatever size the block declares.
constexpr GLsizeiptr largestBlock = 16384;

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
    // The reported length is 0 without a log and otherwise counts the closing zero, so there is
    // room for one character at least. The second call returns the length without that zero: a log
    // of 2 characters reports 3 and is cut to 2.
    std::string log(static_cast<size_t>(std::max(size, 1)), '\0');
    getLog(object, size, &size, log.data());
    return log.resize(static_cast<size_t>(size)), log;
}

struct Linked {
    GLuint program; // 0 if it failed
    std::string messages;
};

Linked Link(std::span<const ShaderProgram::Stage> stages, const ShaderText& text) {
    const GLuint program = glCreateProgram();
    std::string messages;
    for (const ShaderProgram::Stage& stage : stages) {
        const GLuint shader = CompileStage(stage);
        messages += LogOf(shader, glGetShaderiv, glGetShaderInfoLog);
        glAttachShader(program, shader);
        glDeleteShader(shader); // lives on with the program
    }
    GLint isLinked = GL_FALSE;
    glLinkProgram(program);
    glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    // If a stage has already said something and linking fails, the program's own log is left out.
    // A successful link adds its log, which can hold warnings.
    if (isLinked || messages.empty()) messages += LogOf(program, glGetProgramiv, glGetProgramInfoLog);
    if (!isLinked) glDeleteProgram(program);
    return {isLinked ? program : 0, text.NameFiles(messages)};
}

} // namespace

// Compiling.

std::unique_ptr<ShaderProgram> ShaderProgram::Compile(std::span<const Stage> stages, const ShaderText& text, const std::string& name) {
    const auto [program, messages] = Link(stages, text);
    const std::string line = "[Shader]" + name + ": " + messages;
    // A program that linked can still have messages; those are warnings, while messages without a
    // program are errors.
    if (!messages.empty()) program ? Debug::LogWarning(line) : Debug::LogError(line);
    return program ? std::unique_ptr<ShaderProgram>(new ShaderProgram(program)) : nullptr;
}

std::string ShaderProgram::FindErrors(std::span<const Stage> stages, const ShaderText& text) {
    const auto [program, messages] = Link(stages, text);
    // OpenGL ignores the deletion of program 0, so this also serves a failed link. Afterwards the
    // number just tells whether linking worked.
    glDeleteProgram(program);
    if (program) return "";
    return messages.empty() ? "it does not compile" : messages;
}

// The program must be current first, since glUniform1i writes to the current one, both here and in
// AddUniform. A location of -1, for a name that the shader does not use, is ignored by OpenGL.
// ObjectStart is located before FindUniforms, which leaves it out of the inputs. Uniform blocks
// come before storage blocks, so their own bindings follow one another without gaps.
ShaderProgram::ShaderProgram(unsigned handle) : handle(handle) {
    CardState::UseProgram(handle);
    objectStartLocation = glGetUniformLocation(handle, "ObjectStart");
    glUniform1i(glGetUniformLocation(handle, "BonePalettes"), CardState::bonesUnit);
    FindUniforms();
    for (const GLenum kind : {GL_UNIFORM_BLOCK, GL_SHADER_STORAGE_BLOCK}) FindBlocks(kind);
    std::ranges::sort(inputs, {}, &Input::id);
}

ShaderProgram::~ShaderProgram() {
    // OpenGL may give the same number to a later program, so CardState is told that this one has
    // gone.
    CardState::ProgramGone(handle);
    glDeleteProgram(handle);
}

// The index points into the list of the given kind, so callers pass that list's size just before
// they append the entry.
void ShaderProgram::AddInput(Input::Kind kind, std::string_view name, size_t index) {
    inputs.push_back({kind, ShaderNames::Id(name), static_cast<uint32_t>(index)});
}

void ShaderProgram::FindUniforms() {
    GLint active = 0;
    glGetProgramiv(handle, GL_ACTIVE_UNIFORMS, &active);
    for (GLuint i = 0; i < static_cast<GLuint>(active); ++i) {
        char text[256];
        GLint count;
        GLenum type;
        glGetActiveUniform(handle, i, sizeof(text), nullptr, &count, &type, text);
        const int location = glGetUniformLocation(handle, text);
        const std::string_view name = text;
        // OpenGL reports an array as `Weights[0]`; the name is cut at the bracket so that code can
        // set it as `Weights`. BonePalettes is left out because the constructor gave it a fixed
        // unit, which AddUniform would replace.
        if (location >= 0 && location != objectStartLocation && name != "BonePalettes") // the members of blocks have none
            AddUniform(std::string(name.substr(0, name.find('['))), type, location, count);
    }
}

void ShaderProgram::AddUniform(const std::string& name, unsigned type, int location, int count) {
    const auto known = std::ranges::find(uniformTypes, type, &UniformType::name);
    const auto sampler = std::ranges::find(samplerTypes, type, &SamplerType::name);
    if (known != std::end(uniformTypes)) {
        // The uniform's part of `numbers` begins at the present end. If 5 numbers are there, a
        // vec4 array of 2 elements gets first = 5 and the list grows to 13.
        Uniform uniform{known, location, static_cast<uint32_t>(count), static_cast<uint32_t>(numbers.size())};
        // The ending has 10 characters, so `_MainTex_TexelSize` leaves `_MainTex`, whose size
        // NumbersOf looks up if no source sets the numbers themselves.
        if (name.ends_with("_TexelSize")) uniform.sizedTexture = ShaderNames::Id(name.substr(0, name.size() - 10));
        // Without a value, a texture is neither scaled nor shifted: scale 1, 1 and offset 0, 0.
        if (name.ends_with("_ST")) uniform.otherwise = {1, 1, 0, 0};
        if (name == "Lightmap_HDR") uniform.otherwise = {2, 1, 0, 0};
        numbers.resize(numbers.size() + uniform.count * known->columns * known->rows);
        AddInput(Input::Kind::Uniform, name, uniforms.size());
        uniforms.push_back(uniform);
    } else if (sampler != std::end(samplerTypes)) {
        // Units count up from 0 in each program, so programs share them and BindTextures has to
        // run at every use.
        const auto unit = static_cast<unsigned>(samplers.size());
        glUniform1i(location, static_cast<GLint>(unit));
        AddInput(Input::Kind::Sampler, name, unit);
        samplers.push_back({unit, sampler->target, sampler->isCompared});
    } else if (std::ranges::count(imageTypes, type)) {
        GLint unit;
        glGetUniformiv(handle, location, &unit); // as the shader says
        AddInput(Input::Kind::Image, name, images.size());
        images.push_back({static_cast<unsigned>(unit)});
    } else
        Debug::LogError("[Shader]" + name + " has a type that values cannot have");
}

void ShaderProgram::FindBlocks(unsigned kind) {
    GLint active = 0;
    glGetProgramInterfaceiv(handle, kind, GL_ACTIVE_RESOURCES, &active);
    for (GLuint i = 0; i < static_cast<GLuint>(active); ++i) {
        char text[256];
        glGetProgramResourceName(handle, kind, i, sizeof(text), nullptr, text);
        const std::string_view name = text;
        const bool isStorage = kind == GL_SHADER_STORAGE_BLOCK;
        // Own uniform blocks are numbered from 2 in the order found. A storage block replaces this
        // number with the binding from its shader, and Objects and View keep theirs and do not
        // become inputs, so LookUp and BindBuffers leave them alone.
        auto binding = static_cast<GLint>(firstOwnBlock + blocks.size());
        if (isStorage) {
            constexpr GLenum property = GL_BUFFER_BINDING; // as the shader says
            glGetProgramResourceiv(handle, kind, i, 1, &property, 1, nullptr, &binding);
        } else if (name == "Objects" || name == "View")
            continue;
        else
            glUniformBlockBinding(handle, i, static_cast<GLuint>(binding));
        AddInput(Input::Kind::Block, name, blocks.size());
        blocks.push_back({static_cast<unsigned>(binding), isStorage});
    }
}

// Call this before the first Use: it does not reset `seen`, so a later Use with the same versions
// would not look up the new properties. The list is sorted again because the state inputs were
// appended at its end.
void ShaderProgram::ReadState(const PassState& otherwise, std::span<const ShaderText::StateName> names) {
    state = stateOtherwise = otherwise;
    for (const auto& [part, property] : names) {
        AddInput(Input::Kind::State, property, stateParts.size());
        stateParts.push_back(part);
    }
    std::ranges::sort(inputs, {}, &Input::id);
}

std::vector<int> ShaderProgram::InputNames() const {
    std::vector<int> names;
    for (const Input& input : inputs) names.push_back(input.id);
    return names;
}

// Use.

void ShaderProgram::Use(const Sources& sources) {
    CardState::UseProgram(handle);
    // Versions alone are compared, not the pointers, so sources with different values must not
    // share a version. A null source counts as 0. The last entry covers changes to textures, which
    // can alter a texel size although no source has changed.
    decltype(seen) versions;
    for (size_t i = 0; i < mostSources; ++i) versions[i] = sources[i] ? sources[i]->Version() : 0;
    versions[mostSources] = DeviceTexture::changes;
    if (versions != seen) {
        seen = versions;
        LookUp(sources);
    }
    // Binding is repeated even if no value changed, as other programs may have used the same units
    // and bindings since.
    BindTextures();
    BindBuffers();
}

// The number goes to the current program, so Use must come first. The remembered start begins at
// 0, as a uniform without an initial value does.
void ShaderProgram::SetObjectStart(int start) {
    if (objectStart != start) glUniform1i(objectStartLocation, objectStart = start);
}

void ShaderProgram::LookUp(const Sources& sources) {
    ValueSearch search(sources);
    const auto objectOf = [](const Value* value) { return value ? value->object.Get() : nullptr; };
    for (const auto& [kind, id, index] : inputs) {
        if (kind == Input::Kind::Uniform) {
            const std::span<const float> found = search.FindNumbers(id);
            // NumbersOf steps in just for a uniform that no source has numbers for. Set takes the
            // numbers over before the next input is looked up.
            Set(uniforms[index], found.empty() ? NumbersOf(uniforms[index], sources) : found);
        } else if (kind == Input::Kind::State) {
            const std::span<const float> found = search.FindNumbers(id);
            // A state part is a single number, so the rest of a longer value is ignored. Without a
            // value the pass's own setting returns, which also undoes what an earlier lookup left
            // here.
            state[stateParts[index]] = found.empty() ? stateOtherwise[stateParts[index]] : found[0];
        } else if (kind == Input::Kind::Sampler) {
            Sampler& sampler = samplers[index];
            const Value* value = search.FindTexture(id);
            sampler.texture = static_cast<Texture*>(objectOf(value));
            // A value keeps its own default even if its object is null. Only if no value is found
            // does the kind of sampler decide.
            sampler.otherwise = value                                   ? value->otherwise
                                : sampler.target == GL_TEXTURE_CUBE_MAP ? DefaultTexture::Black
                                                                        : DefaultTexture::White;
        } else if (kind == Input::Kind::Image) {
            const Value* value = search.FindTexture(id);
            images[index].texture = static_cast<Texture*>(objectOf(value));
            // The field `first` has two uses: the mip level for an image here, the byte offset for
            // a block below.
            images[index].level = value ? static_cast<int>(value->first) : 0;
        } else {
            const Value* value = search.FindBuffer(id);
            blocks[index].buffer = static_cast<GraphicsBuffer*>(objectOf(value));
            blocks[index].offset = value ? value->first : 0;
        }
    }
}

std::span<const float> ShaderProgram::NumbersOf(const Uniform& uniform, const Sources& sources) const {
    if (!uniform.sizedTexture) return uniform.otherwise;
    const Value* value = ValueSearch(sources).FindTexture(uniform.sizedTexture);
    const auto* texture = value ? static_cast<const Texture*>(value->object.Get()) : nullptr;
    // A texture of 512 by 256 gives {1/512, 1/256, 512, 256}. A missing one counts as 1 by 1,
    // which avoids a division by zero.
    const auto width = static_cast<float>(texture ? texture->width : 1), height = static_cast<float>(texture ? texture->height : 1);
    // The returned span needs storage that outlives the call. The next call overwrites it, so a
    // caller must use the numbers at once.
    static std::array<float, 4> size;
    return size = {1 / width, 1 / height, width, height};
}

// Values have four numbers for a vector and sixteen for a matrix, whatever part of them the shader declares.
void ShaderProgram::Set(const Uniform& uniform, std::span<const float> value) {
    const auto [name, columns, rows, kind] = *uniform.type;
    // The distance between array elements in the value: 16 numbers for a matrix, 4 for a vector, 1
    // for a single number.
    const uint32_t step = columns > 1 ? 16 : rows > 1 ? 4 : 1;
    float* const first = &numbers[uniform.first];
    const size_t size = size_t{uniform.count} * columns * rows;
    // This holds for single numbers, vec4 and mat4, whose elements have no unused numbers between
    // them. A value that is too short takes the other branch, which fills up with zeros.
    if (columns * rows == step && value.size() >= size) { // they lie as the shader wants them
        if (!std::memcmp(first, value.data(), size * sizeof(float))) return;
        std::copy_n(value.data(), size, first);
    } else {
        bool isChanged = false;
        float* to = first;
        for (uint32_t element = 0; element < uniform.count; ++element)
            for (uint32_t column = 0; column < columns; ++column)
                for (uint32_t row = 0; row < rows; ++row, ++to) {
                    // For a mat3 array, element 1, column 2, row 1 reads number 16 + 8 + 1 = 25,
                    // as each column takes 4 numbers in the value. The target has no such gaps:
                    // the same number is written at 9 + 6 + 1 = 16.
                    const uint32_t from = element * step + column * 4 + row;
                    const float number = from < value.size() ? value[from] : 0;
                    isChanged |= *to != number;
                    *to = number;
                }
        if (!isChanged) return;
    }

    const auto count = static_cast<GLsizei>(uniform.count);
    if (columns > 1) {
        constexpr decltype(&glUniformMatrix2fv) set[] = {glUniformMatrix2fv, glUniformMatrix3fv, glUniformMatrix4fv};
        // The table of types has square matrices only, so the rows alone choose the call, from
        // index 0 for mat2. The numbers already lie column by column and need no transposing.
        return set[rows - 2](uniform.location, count, GL_FALSE, first);
    }
    if (kind == Real) {
        constexpr decltype(&glUniform1fv) set[] = {glUniform1fv, glUniform2fv, glUniform3fv, glUniform4fv};
        return set[rows - 1](uniform.location, count, first);
    }
    static std::vector<GLint> whole;
    // Values are kept as floats and lose their fraction here: 2.7 is sent as 2. The buffer is
    // shared by all programs to spare an allocation per call.
    whole.assign(first, first + size);
    if (kind == Whole) {
        constexpr decltype(&glUniform1iv) set[] = {glUniform1iv, glUniform2iv, glUniform3iv, glUniform4iv};
        return set[rows - 1](uniform.location, count, whole.data());
    }
    constexpr decltype(&glUniform1uiv) set[] = {glUniform1uiv, glUniform2uiv, glUniform3uiv, glUniform4uiv};
    // The bits are passed on as they are, so -1 arrives as 4294967295.
    set[rows - 1](uniform.location, count, reinterpret_cast<const GLuint*>(whole.data()));
}

void ShaderProgram::BindTextures() const {
    for (const Sampler& sampler : samplers) {
        const DeviceTexture* texture = sampler.texture ? &sampler.texture->OnCard() : nullptr;
        // The texture must fit the sampler in target and in depth comparison, or OpenGL gives
        // undefined results or an error. A default of the right kind takes its place.
        if (!texture || !*texture || texture->Target() != sampler.target || texture->IsCompared() != sampler.isCompared)
            texture = &DefaultTextures::Get(sampler.target, sampler.isCompared, sampler.otherwise);
        CardState::BindTexture(sampler.unit, sampler.target, texture->Handle());
    }
    for (const Image& image : images) {
        const DeviceTexture* texture = image.texture ? &image.texture->OnCard() : nullptr;
        if (!texture || !*texture) { // what is written then goes nowhere
            glBindImageTexture(image.unit, 0, 0, false, 0, GL_READ_WRITE, GL_RGBA8);
            continue;
        }
        // An array or 3D texture is bound with all its layers, so the shader can choose one by
        // coordinate; a 2D texture has just the one.
        const bool isLayered = texture->Target() != GL_TEXTURE_2D;
        glBindImageTexture(image.unit, texture->Handle(), image.level, isLayered, 0, GL_READ_WRITE, texture->Format().internal);
    }
}

void ShaderProgram::BindBuffers() const {
    for (const Block& block : blocks) {
        // A block without a usable buffer gets the shared one from Zeros, so that something is
        // bound at its binding.
        const GraphicsBuffer& buffer = block.buffer && block.buffer->Handle() ? *block.buffer : GraphicsBuffer::Zeros();
        if (block.isStorage)
            glBindBufferBase(GL_SHADER_STORAGE_BUFFER, block.binding, buffer.Handle());
        else
            glBindBufferRange(GL_UNIFORM_BUFFER, block.binding, buffer.Handle(), block.offset, largestBlock);
    }
}

} // namespace Engine
