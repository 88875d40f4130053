/*
 * Groups the mesh renderers below a root by mesh, then material, then lightmap index, and builds
 * scene objects from the groups that are large enough. `Check` fills this collection, and
 * `MoveTo`, `MoveToNotBatch` and `Show` only read it, so they find nothing before it has run. The
 * collection holds plain pointers to renderers, which must still exist when the groups are made.
 * Material copies are shared by source material and lightmap until the next `Check`.
 */
#include "render/modules/instances/QxGInstancingPreProccess.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "render/modules/instances/GInstancing.h"

#include <algorithm>

namespace QxGame::Code {

void QxGInstancingPreProccess::Check(bool isShow) {
    meshes.clear();
    materialLightMapDic.clear();
    getMatCount = 0;
    for (MeshRenderer* renderer : rootObj.GetComponentsInChildren<MeshRenderer>()) Add(*renderer);
    if (!isShow) return;
    const auto show = [this](int type, const std::string& title) {
        Debug::Log(title);
        Show(type);
    };
    show(1, Format("{0}Count 大的是", MaxCount));
    show(2, Format("{0}Size 大的是", MaxSize));
    show(3, "Count Size 都大的是");
    show(4, Format("{0}MaxVertexCount 大的是", MaxVertexCount));
}

// A renderer without a mesh or a material is logged and left out, so the other methods can use
// both without a test for null.
void QxGInstancingPreProccess::Add(MeshRenderer& renderer) {
    const auto* filter = renderer.GetComponent<MeshFilter>();
    Mesh* mesh = filter ? filter->GetSharedMesh() : nullptr;
    if (!mesh) return Debug::Log("mesh == null" + renderer.GetName());
    Material* material = renderer.GetSharedMaterial();
    if (!material) return Debug::Log("material == null" + mesh->GetName());
    auto item = std::ranges::find(meshes, mesh, [](const MeshItem& known) { return known.mesh.Get(); });
    // `insert` returns the place of the new entry. This must replace the old iterator, which is no
    // longer valid once the vector has grown.
    if (item == meshes.end()) item = meshes.insert(item, {mesh, {}});
    auto use = std::ranges::find(item->materials, material, [](const MaterialItem& known) { return known.material.Get(); });
    if (use == item->materials.end()) use = item->materials.insert(use, {material, 0, {}});
    // Counts over all lightmaps, while the lists below are kept apart by lightmap.
    ++use->refCount;
    use->lightMapDic[renderer.lightmapIndex].push_back(&renderer);
}

void QxGInstancingPreProccess::MoveTo(SceneObject& gIGo) {
    for (const MeshItem& mesh : meshes)
        for (const MaterialItem& material : mesh.materials) {
            // The limit applies to the sum over all lightmaps, not to each group. With a limit of
            // 20, 12 renderers on lightmap 0 and 9 on lightmap 1 count as 21 and become two
            // groups, of 12 and 9.
            if (material.refCount < MaxCount) continue;
            const Shader* shader = material.material->GetShader();
            if (!IsGInstancingShader(shader)) {
                Debug::LogError(Format("{0}bigRefCount{1} notGInstancing shader name is{2}", mesh.mesh->GetName(), material.refCount,
                                       shader ? shader->GetName() : ""));
                continue;
            }
            if (mesh.mesh->GetSubMeshCount() > 1) continue;
            for (const auto& [lightMapIndex, renderers] : material.lightMapDic) MakeGroup(mesh, material, lightMapIndex, renderers, gIGo);
        }
}

void QxGInstancingPreProccess::MakeGroup(const MeshItem& mesh, const MaterialItem& material, int lightMapIndex,
                                         const std::vector<MeshRenderer*>& members, SceneObject& parent) {
    const std::string name = Format("{0}_{1}_{2}", mesh.mesh->GetName(), material.material->GetName(), lightMapIndex);
    const Ref<SceneObject> object = SceneObject::Make(name, parent.transform);
    // Instancing is switched on in a copy, so renderers outside the groups keep the source
    // material unchanged.
    const Ref<Material> copy = GetMaterialLightMap(material.material, lightMapIndex);
    copy->enableInstancing = true;
    // Both cases are only logged, and the group is made all the same. The negative index has to be
    // tested first, as the cast below would turn it into a huge number.
    if (lightMapIndex < 0)
        Debug::LogError("lightMapIndex == -1" + mesh.mesh->GetName());
    else if (static_cast<size_t>(lightMapIndex) >= RenderSettings::BakedFor(parent).lightmaps.size())
        Debug::LogError("no lightMap");
    object->AddComponent<GInstancing>()->SetUp(members, *material.material, *copy);
}

void QxGInstancingPreProccess::MoveToNotBatch(SceneObject& root) {
    for (const MeshItem& mesh : meshes)
        for (const MaterialItem& material : mesh.materials) {
            // Takes few things with many vertices: 10 renderers of 2500 vertices make 25000 and
            // are moved at the default limit of 20000, 10 of 1500 make 15000 and stay. The product
            // is 64 bits wide so that it can't overflow an int.
            if (material.refCount > 19 || int64_t{material.refCount} * mesh.mesh->GetVertexCount() < MaxVertexCount) continue;
            const Ref<SceneObject> group =
                SceneObject::Make(Format("{0}_{1}", mesh.mesh->GetName(), material.material->GetName()), root.transform);
            for (const auto& [lightMapIndex, renderers] : material.lightMapDic)
                for (const MeshRenderer* renderer : renderers) renderer->transform->SetParent(group->transform);
        }
}

Ref<Material> QxGInstancingPreProccess::GetMaterialLightMap(const Ref<Material>& srcMaterial, int lightMapIndex) {
    ++getMatCount;
    // A first request creates an empty entry, which is then filled; later ones get the same copy.
    // The key is a bare address, but `meshes` keeps the collected materials alive, and `Check`
    // clears both together.
    Ref<Material>& copy = materialLightMapDic[{srcMaterial.Get(), lightMapIndex}];
    if (!copy) copy = New<Material>(*srcMaterial);
    return copy;
}

void QxGInstancingPreProccess::Show(int type) const {
    int count = 0;
    for (const MeshItem& mesh : meshes)
        for (const auto& [material, refCount, lightMapDic] : mesh.materials) {
            // Counts the mesh once for each renderer: 262144 bytes used 20 times give 5 MB, which
            // just reaches the default `MaxSize`.
            const float size = static_cast<float>(mesh.mesh->MemorySize() * static_cast<size_t>(refCount)) / 1024 / 1024;
            const int64_t vertices = int64_t{refCount} * mesh.mesh->GetVertexCount();
            const bool isListed = type == 1   ? refCount > MaxCount
                                  : type == 2 ? size >= MaxSize
                                  : type == 3 ? refCount > MaxCount && size >= MaxSize
                                  : type == 4 ? vertices >= MaxVertexCount
                                              : false;
            if (!isListed) continue;
            ++count;
            Debug::Log(Format("mesh: {0}  material: {1} no is {2} sum is {3:F2}mb sumVertexCount is {4}", mesh.mesh->GetName(),
                              material->GetName(), refCount, size, vertices));
            const Shader* shader = material->GetShader();
            if (type == 1 && !IsGInstancingShader(shader))
                Debug::LogError("bigCount notGInstancing shader name is" + (shader ? shader->GetName() : ""));
        }
    Debug::Log(Format("no. is {0}", count));
}

// Compares the copies that exist with the requests for them. Three requests for two different
// pairs show 2 and 3.
void QxGInstancingPreProccess::ShowMatCount() const {
    Debug::Log(Format("realMat is {0} getMatCount is{1}", materialLightMapDic.size(), getMatCount));
}

bool QxGInstancingPreProccess::IsGInstancingShader(const Shader* shader) {
    return shader && (shader->GetName() == "Qx/QxStandardGrass" || shader->GetName() == "VukStandard");
}

// "Main" must exist if the object has to be made, because its transform is used without a test.
SceneObject& QxGInstancingPreProccess::GetGo(const Scene& scene, const std::string& goName) {
    if (SceneObject* known = scene.Find("Main/" + goName)) return *known;
    return *SceneObject::Make(goName, scene.Find("Main")->transform);
}

} // namespace QxGame::Code
