/*
 * Describes a glTF file's materials for the standard shader and adds the pictures inside the file
 * as textures. The constructor settles the names first, so that For can refer to a material before
 * Add makes it. Add skips the materials that the import settings replace, and for the others it
 * converts factors and pictures into shader values. Roughness, metal and occlusion are merged into
 * a picture of their own, the mask.
 */
#include "builder/importers/Model.h"
#include "builder/importers/Picture.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderQueue.h"

#include <algorithm>
#include <charconv>

namespace Builder {

ModelMaterials::ModelMaterials(Import& import, const ModelFile& file, Names& names) : import(import), model(file.content) {
    for (const tinygltf::Material& material : model.materials) materialNames.push_back(names.Add(material.name, "Material"));
    // Settings name materials as the file does, not by the unique names, so CheckParts gets the
    // file's names.
    std::vector<std::string_view> known;
    for (const tinygltf::Material& material : model.materials) known.push_back(material.name);
    import.CheckParts("materials", known);
    for (const tinygltf::Image& image : model.images) imageNames.push_back(names.Add(image.name, "Texture"));
}

// An empty string means that there is no replacement. Materials with the same name in the file
// share one.
std::string ModelMaterials::ReplacementFor(int material) const {
    return import.source.settings.Get("materials", model.materials.at(static_cast<size_t>(material)).name, std::string());
}

json ModelMaterials::For(int material) const {
    if (material < 0) return nullptr;
    const std::string replacement = ReplacementFor(material);
    // `Builder::` is needed, as the member of the same name hides the function.
    return replacement.empty() ? Builder::ReferenceTo(import, materialNames[static_cast<size_t>(material)]) : replacement;
}

int ModelMaterials::ImageOf(int texture) const { return texture < 0 ? -1 : model.textures.at(static_cast<size_t>(texture)).source; }

// Names of files are encoded as in URLs: "very%20rough.png".
static std::string Decoded(const std::string& uri) {
    std::string name;
    for (size_t at = 0; at < uri.size(); ++at) {
        int code = 0;
        const char *digits = uri.data() + at + 1, *end = digits + 2;
        // `%20` becomes a space. In `100%.png` the characters after the sign are no hexadecimal
        // digits, so it stays, as does a sign with fewer than two characters after it.
        const bool isCode = uri[at] == '%' && at + 2 < uri.size() && std::from_chars(digits, end, code, 16).ptr == end;
        name += isCode ? static_cast<char>(code) : uri[at];
        if (isCode) at += 2;
    }
    return name;
}

// Returns a reference to a picture. One that lies beside the model is a source of its own.
json ModelMaterials::ReferenceTo(int image) const {
    const std::string& file = model.images.at(static_cast<size_t>(image)).uri;
    return file.empty() ? Builder::ReferenceTo(import, imageNames[static_cast<size_t>(image)]) : "./" + Decoded(file);
}

// Returns whether the picture holds normals instead of colours.
bool ModelMaterials::IsData(int image) const {
    // A picture that serves as both normals and colours counts as normals.
    return std::ranges::any_of(model.materials, [&](const auto& material) { return ImageOf(material.normalTexture.index) == image; });
}

static std::string_view BytesOf(const tinygltf::Image& image) {
    return {reinterpret_cast<const char*>(image.image.data()), image.image.size()};
}

void ModelMaterials::Add() const {
    for (size_t i = 0; i < materialNames.size(); ++i)
        if (ReplacementFor(static_cast<int>(i)).empty()) Add(model.materials[i], materialNames[i]);
    // Pictures inside the file are added even if only replaced materials use them.
    for (size_t i = 0; i < imageNames.size(); ++i)
        if (model.images[i].uri.empty())
            AddTexture(import, imageNames[i], Pixels::Decode(BytesOf(model.images[i])), IsData(static_cast<int>(i)));
}

void ModelMaterials::Add(const tinygltf::Material& material, const std::string& name) const {
    const tinygltf::PbrMetallicRoughness& surface = material.pbrMetallicRoughness;
    Color color = Color::white;
    std::ranges::copy(surface.baseColorFactor, &color.r);
    // Base colours are linear in glTF, while `_Color` is given in gamma space.
    color = color.ToGamma();
    json values = {{"_Color", {color.r, color.g, color.b, color.a}},
                   {"_Metallic", surface.metallicFactor},
                   {"_Smoothness", 1 - surface.roughnessFactor}};
    if (const int image = ImageOf(surface.baseColorTexture.index); image >= 0) values["_MainTex"] = ReferenceTo(image);
    if (const int image = ImageOf(material.normalTexture.index); image >= 0) values["_BumpMap"] = ReferenceTo(image);
    // The mask's alpha already includes the roughness factor, so `_Smoothness` becomes 1. Its
    // metal is unscaled, so `_Metallic` keeps the factor.
    if (AddMask(material, name + " Mask")) values.update({{"_MaskMap", Builder::ReferenceTo(import, name + " Mask")}, {"_Smoothness", 1}});
    if (material.doubleSided) values["_CullMode"] = 0;

    json fields = {{"shader", "shaders/scene/Standard.shader"}};
    if (material.alphaMode == "MASK") {
        fields.update({{"keywords", {"ENABLE_ALPHA_TEST"}}, {"renderQueue", RenderQueue::alphaTest}});
        values["_Cutoff"] = material.alphaCutoff;
    } else if (material.alphaMode == "BLEND") {
        fields["renderQueue"] = RenderQueue::transparent;
        values.update({{"_SrcBlend", 5}, {"_DstBlend", 10}, {"_ZWrite", 0}});
    }
    fields["values"] = values;
    import.Add<Material>(name, fields, {});
}

// Combines pictures for roughness, metal and occlusion in the form that our shaders read: red metal, green occlusion, alpha smoothness.
bool ModelMaterials::AddMask(const tinygltf::Material& material, const std::string& name) const {
    const auto read = [&](int texture) {
        const int image = ImageOf(texture);
        return image < 0 ? Pixels() : Pixels::Decode(BytesOf(model.images.at(static_cast<size_t>(image))));
    };
    const Pixels rough = read(material.pbrMetallicRoughness.metallicRoughnessTexture.index), open = read(material.occlusionTexture.index);
    if (rough.bytes.empty() && open.bytes.empty()) return false;
    // Takes the size of the roughness picture if there is one. It is a copy, so open can still be
    // read while the pixels are overwritten.
    Pixels mask = rough.bytes.empty() ? open : rough;
    for (int y = 0; y < mask.height; ++y)
        for (int x = 0; x < mask.width; ++x) {
            uint8_t* pixel = &mask.bytes[4 * (static_cast<size_t>(y) * static_cast<size_t>(mask.width) + static_cast<size_t>(x))];
            // Green holds roughness and blue holds metal. Both must be read before the copy below
            // overwrites the pixel. A factor of 0.5 and a green of 200 give a roughness of 100 and
            // so a smoothness of 155.
            const double roughness = material.pbrMetallicRoughness.roughnessFactor * (rough.bytes.empty() ? 255 : pixel[1]);
            const uint8_t metal = rough.bytes.empty() ? 255 : pixel[2];
            // The two pictures may differ in size: x 100 of 512 reads x 50 of 256.
            const uint8_t openness = open.bytes.empty() ? 255 : *open.At(x * open.width / mask.width, y * open.height / mask.height, 0);
            const uint8_t all[] = {metal, openness, 0, static_cast<uint8_t>(std::clamp(255 - roughness, 0.0, 255.0))};
            std::ranges::copy(all, pixel);
        }
    AddTexture(import, name, std::move(mask), true);
    return true;
}

} // namespace Builder
