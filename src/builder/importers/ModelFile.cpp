/*
 * Reads a glTF file with tinygltf and hands out its numbers as floats or indices. The constructor
 * fills content, and Import::Read supplies the main file as well as those it refers to. Read and
 * ReadIndices look up an accessor through Elements, which checks its range once, before the loops
 * go over it. NodePose and Turn convert to our coordinates by mirroring x.
 */
#include "builder/importers/Model.h"

namespace Builder {

namespace {

// Keeps the pictures as they are. They are decoded when needed.
bool KeepImage(tinygltf::Image* image, int, std::string*, std::string*, int, int, const unsigned char* bytes, int size, void*) {
    image->image.assign(bytes, bytes + size);
    // Tells that the bytes are still encoded; ModelMaterials decodes them.
    image->as_is = true;
    return true;
}

bool Exists(const std::string& file, void*) { return std::filesystem::is_regular_file(file); }
std::string Expand(const std::string& file, void*) { return file; }
// tinygltf expects false and a message, while Import::Read raises, so the exception is turned into
// these. The last argument is the Import that was given to SetFsCallbacks.
bool ReadFile(std::vector<unsigned char>* out, std::string* error, const std::string& file, void* import) {
    try {
        const std::string bytes = static_cast<Import*>(import)->Read(file);
        out->assign(bytes.begin(), bytes.end());
        return true;
    } catch (const std::exception& failure) {
        *error += failure.what();
        return false;
    }
}

template <class T> float ToFloat(const unsigned char* from, bool isNormalized) {
    T value;
    // The bytes may lie at any address, so they are copied instead of read through a pointer to T.
    std::memcpy(&value, from, sizeof(T));
    if constexpr (std::is_floating_point_v<T>) return static_cast<float>(value);
    // An unsigned byte of 255 becomes 1. A signed one can be -128 / 127, just below -1, so it is
    // limited.
    return isNormalized ? std::max(static_cast<float>(value) / static_cast<float>(std::numeric_limits<T>::max()), -1.0f)
                        : static_cast<float>(value);
}

float ReadNumber(int kind, const unsigned char* from, bool isNormalized) {
    switch (kind) {
    case TINYGLTF_COMPONENT_TYPE_BYTE: return ToFloat<int8_t>(from, isNormalized);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return ToFloat<uint8_t>(from, isNormalized);
    case TINYGLTF_COMPONENT_TYPE_SHORT: return ToFloat<int16_t>(from, isNormalized);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return ToFloat<uint16_t>(from, isNormalized);
    case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT: return ToFloat<uint32_t>(from, isNormalized);
    case TINYGLTF_COMPONENT_TYPE_FLOAT: return ToFloat<float>(from, false);
    default: throw std::runtime_error("the file holds numbers of an unknown kind");
    }
}

// The elements of an accessor in memory. Raises an error if they reach beyond their buffer.
struct Elements {
    // Points into the model's buffer, which must outlive this.
    const unsigned char* first;
    size_t step, count;
    int kind;
    size_t size; // numbers an element
    bool isNormalized;

    Elements(const tinygltf::Model& model, int number) {
        const tinygltf::Accessor& accessor = model.accessors.at(static_cast<size_t>(number));
        if (accessor.sparse.isSparse || accessor.bufferView < 0) throw std::runtime_error("sparse values are not supported");
        const tinygltf::BufferView& view = model.bufferViews.at(static_cast<size_t>(accessor.bufferView));
        const auto& bytes = model.buffers.at(static_cast<size_t>(view.buffer)).data;
        count = accessor.count;
        kind = accessor.componentType;
        size = static_cast<size_t>(tinygltf::GetNumComponentsInType(static_cast<uint32_t>(accessor.type)));
        isNormalized = accessor.normalized;
        step = static_cast<size_t>(accessor.ByteStride(view));
        const size_t start = view.byteOffset + accessor.byteOffset, width = size * BytesOf(kind);
        // With 100 bytes, start 40, width 12 and step 12, (100 - 52) / 12 = 4 steps fit after the
        // first element, so a count of 5 passes and 6 fails. Dividing avoids an overflow of count
        // * step, and the first test keeps the subtraction from going below 0.
        if (count && (start + width > bytes.size() || (count - 1) > (bytes.size() - start - width) / step))
            throw std::runtime_error("the file ends too early");
        first = bytes.data() + start;
    }

    static size_t BytesOf(int kind) { return static_cast<size_t>(tinygltf::GetComponentSizeInBytes(static_cast<uint32_t>(kind))); }
    const unsigned char* At(size_t element, size_t number) const { return first + element * step + number * BytesOf(kind); }
};

} // namespace

ModelFile::ModelFile(Import& import) {
    const std::string bytes = import.Read(), folder = import.source.file.parent_path();
    const auto size = static_cast<unsigned>(bytes.size());
    tinygltf::TinyGLTF reader;
    reader.SetImageLoader(&KeepImage, nullptr);
    reader.SetFsCallbacks({&Exists, &Expand, &ReadFile, nullptr, &import});
    std::string error, warning;
    const bool isBinary = bytes.starts_with("glTF");
    const bool isRead = isBinary ? reader.LoadBinaryFromMemory(&content, &error, &warning,
                                                               reinterpret_cast<const unsigned char*>(bytes.data()), size, folder)
                                 : reader.LoadASCIIFromString(&content, &error, &warning, bytes.data(), size, folder);
    if (!isRead) throw std::runtime_error(error.substr(0, error.find('\n')));
}

// Elements with fewer numbers than asked for are filled up with 1, so a colour without alpha is
// opaque. Surplus numbers are dropped.
std::vector<float> ModelFile::Read(int accessor, size_t size) const {
    if (accessor < 0) return {};
    const Elements elements(content, accessor);
    std::vector<float> numbers;
    numbers.reserve(elements.count * size);
    for (size_t i = 0; i < elements.count; ++i)
        for (size_t k = 0; k < size; ++k)
            numbers.push_back(k < elements.size ? ReadNumber(elements.kind, elements.At(i, k), elements.isNormalized) : 1);
    return numbers;
}

std::vector<uint32_t> ModelFile::ReadIndices(int accessor) const {
    const Elements elements(content, accessor);
    std::vector<uint32_t> indices(elements.count);
    // Shorter indices leave the upper bytes at the zeros that the vector starts with.
    for (size_t i = 0; i < elements.count; ++i)
        std::memcpy(&indices[i], elements.At(i, 0), std::min<size_t>(Elements::BytesOf(elements.kind), 4)); // the lowest bytes come first
    return indices;
}

NodePose::NodePose(const tinygltf::Node& node) {
    if (node.matrix.size() == 16) {
        Matrix4x4 matrix;
        std::ranges::copy(node.matrix, matrix.values);
        matrix = ModelFile::Turn(matrix);
        position = matrix.GetPosition(), rotation = matrix.GetRotation(), scale = matrix.GetLossyScale();
        return;
    }
    // A part that the node lacks is an empty vector in tinygltf, so nothing is copied and the
    // default stays.
    std::ranges::copy(node.translation, &position.x);
    std::ranges::copy(node.rotation, &rotation.x);
    std::ranges::copy(node.scale, &scale.x);
    // The scale needs no turn, as mirroring x leaves the factors along the axes alone.
    position = ModelFile::Turn(position), rotation = ModelFile::Turn(rotation);
}

Matrix4x4 ModelFile::Turn(const Matrix4x4& matrix) {
    const Matrix4x4 mirror = Matrix4x4::Scale({-1, 1, 1});
    // The mirror is its own inverse, so turned matrices multiply to the turned product. The first
    // row and the first column change sign, their common corner twice.
    return mirror * matrix * mirror;
}

} // namespace Builder
