#include "engine/graphics/ShaderVariantCollection.h"

#include "engine/graphics/Texture2D.h"
#include "engine/graphics/device/Device.h"
#include "engine/graphics/geometry/BonePalettes.h"
#include "engine/graphics/geometry/Mesh.h"

#include <algorithm>

namespace Engine {

void ShaderVariant::Describe(TypeBuilder<ShaderVariant>& type) {
    type.Field("shader", &ShaderVariant::shader)
        .Field("pass", &ShaderVariant::pass)
        .Field("keywords", &ShaderVariant::keywords)
        .Field("material", &ShaderVariant::material);
}

ENGINE_DESCRIBE(ShaderVariantCollection) { type.Field("variants", &ShaderVariantCollection::variants); }

bool ShaderVariantCollection::Contains(const ShaderVariant& variant) const { return std::ranges::count(variants, variant); }
bool ShaderVariantCollection::Remove(const ShaderVariant& variant) { return std::erase(variants, variant) > 0; }
bool ShaderVariantCollection::Add(const ShaderVariant& variant) {
    if (Contains(variant)) return false;
    variants.push_back(variant);
    return true;
}

namespace {

// A triangle whose corners lie in one place, with the inputs of models.
Ref<Mesh> MakeDot(bool followsBones) {
    const Ref<Mesh> dot = New<Mesh>();
    dot->SetVertices(std::array{Vector3::zero});
    dot->Set<Vector3>(VertexInput::Normal, std::array{Vector3::up});
    dot->Set<Vector4>(VertexInput::Tangent, std::array{Vector4{1, 0, 0, 1}});
    dot->Set<Vector2>(VertexInput::UV0, std::array{Vector2::zero});
    dot->Set<Vector2>(VertexInput::UV1, std::array{Vector2::zero});
    if (followsBones) dot->SetBoneWeights({{.weights = {1}}});
    dot->SetTriangles(std::array{0, 0, 0});
    return dot;
}

Ref<Texture2D> MakePicture(bool mipmaps, TextureWrapMode wrapMode) {
    const Ref<Texture2D> picture = New<Texture2D>(4, 4, TextureFormat::RGBA32, mipmaps);
    picture->wrapMode = wrapMode;
    picture->Apply();
    return picture;
}

// As long as this lives, a pass has no other keywords than those of its draw.
struct NoGlobalKeywords {
    const std::vector<int> keywords{Device::globals.Keywords().begin(), Device::globals.Keywords().end()};

    NoGlobalKeywords() { Set(false); }
    ~NoGlobalKeywords() { Set(true); }
    void Set(bool isOn) const {
        for (const int keyword : keywords) Device::globals.SetKeyword(keyword, isOn);
    }
};

} // namespace

// Drivers finish a program at its first draw, for the inputs, the kinds of textures and the target that they find there. So this draws with
// those of a model, on what cameras draw into: at first with the material's picture, if it has one, then with a usual one.
void ShaderVariantCollection::WarmUp() {
    const Ref<RenderTexture> unseen = New<RenderTexture>(RenderTextureDescriptor{.depthBufferBits = 32});
    const TargetBinding before = Device::Target();
    Device::SetTarget({.color = unseen.Get(), .depth = unseen.Get()});
    const Ref<Mesh> rigid = MakeDot(false), soft = MakeDot(true);
    const Ref<Texture2D> picture = MakePicture(true, TextureWrapMode::Repeat), lightmap = MakePicture(false, TextureWrapMode::Clamp);
    const NoGlobalKeywords onlyListed;
    BonePalettes::Add(1);
    BonePalettes::Upload();
    for (const auto& [shader, pass, keywords, material] : variants) {
        if (!shader) continue;
        ShaderValues values;
        for (const std::string& keyword : keywords) values.SetKeyword(ShaderNames::Id(keyword), true);
        values.SetTexture(ShaderNames::Id("Lightmap"), lightmap.Get());
        const bool followsBones = std::ranges::count(keywords, "SKINNED");
        Geometry geometry = (followsBones ? soft : rigid)->GetGeometry(0);
        geometry.followsBones = followsBones;
        const Draw draw{.pass = shader->GetPass(shader->FindPass(pass)),
                        .geometry = geometry,
                        .own = &values,
                        .material = material ? &material->GetValues() : nullptr};
        Device::Submit(draw);
        values.SetTexture(ShaderNames::Id("_MainTex"), picture.Get());
        Device::Submit(draw);
    }
    Device::SetTarget(before);
}

} // namespace Engine
