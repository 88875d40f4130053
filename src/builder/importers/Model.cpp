/*
 * Turns a glTF file into a template of scene objects and the meshes, clips, materials and pictures
 * that belong to it. ImportModel first settles the names of materials, pictures and meshes from
 * one shared set, since references are made from names before most of the objects are added.
 * NodeTree then names the nodes and describes them, and its paths also serve the clips. Describing
 * the tree completes the skinned meshes with their bindposes, so the meshes are added only
 * afterwards.
 */
#include "builder/importers/Model.h"

#include "engine/graphics/geometry/Mesh.h"
#include "engine/graphics/scene/Frustum.h"
#include "engine/object/text/Text.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Builder {

// A name that is taken gets the first free number: a third `Arm` fails as `Arm` and as `Arm 1` and
// becomes `Arm 2`. The result is taken as well, so the same object never gives it twice.
std::string Names::Add(const std::string& wanted, const char* otherwise) {
    const std::string base = wanted.empty() ? otherwise : wanted;
    std::string name = base;
    for (int number = 1; !taken.insert(name).second; ++number) name = base + " " + std::to_string(number);
    return name;
}

std::string ReferenceTo(const Import& import, const std::string& part) {
    return "./" + import.source.file.filename().string() + "#" + part;
}

namespace {

json ToJson(const float* numbers, size_t count) { return std::vector<float>(numbers, numbers + count); }

// Returns whether this is a reduced mesh. `Tree_LOD1` is shown in place of `Tree` when it is far away.
bool IsReduced(const std::string& mesh) {
    // `Tree_LOD1` has the ending at 4, and 4 + 5 is its length of 9. `Tree_LOD0` fails on its
    // digit and `Tree_LOD10` on its length.
    const size_t ending = mesh.rfind("_LOD");
    return ending != std::string::npos && ending + 5 == mesh.size() && mesh.back() >= '1' && mesh.back() <= '9';
}

// Converts the tree of nodes into the description of a template.
class NodeTree {
public:
    // Stays empty for nodes outside the scene, which is how ClipMaker knows to leave them out.
    std::vector<std::string> paths; // by node, from the root of the template: "Hips/Chest"

    NodeTree(Import& import, const ModelFile& file, std::vector<ModelMesh>& meshes, const ModelMaterials& materials)
        : paths(file.content.nodes.size()), import(import), file(file), model(file.content), meshes(meshes), materials(materials),
          names(model.nodes.size()) {
        // The whole tree is named before a node is described, as a skin may refer to joints that
        // come later in it.
        Name(Roots(), "");
    }

    json Describe() {
        json root = {{"children", json::array()}};
        for (const int node : Roots()) Add(node, root["children"]);
        return root;
    }

private:
    Import& import;
    const ModelFile& file;
    const tinygltf::Model& model;
    std::vector<ModelMesh>& meshes;
    const ModelMaterials& materials;
    std::vector<std::string> names; // by node

    std::vector<int> Roots() const {
        // A file without a default scene has -1 here and shows its first one.
        return model.scenes.empty() ? std::vector<int>() : model.scenes.at(static_cast<size_t>(std::max(model.defaultScene, 0))).nodes;
    }

    // Bones are found by their paths, so siblings must not share a name.
    void Name(const std::vector<int>& nodes, const std::string& above) {
        Names siblings;
        for (const int number : nodes) {
            const tinygltf::Node& node = model.nodes.at(static_cast<size_t>(number));
            std::string& name = names[static_cast<size_t>(number)];
            // A name is not empty once it is given, so this finds nodes that are reached twice. It
            // also ends the recursion if the nodes form a circle.
            if (!name.empty()) throw std::runtime_error("the node " + node.name + " has two parents");
            name = siblings.Add(Replace(node.name, "/", "_"), "Node");
            paths[static_cast<size_t>(number)] = above + name;
            Name(node.children, above + name + "/");
        }
    }

    void Add(int number, json& siblings) {
        const tinygltf::Node& node = model.nodes[static_cast<size_t>(number)];
        if (node.mesh >= 0 && node.children.empty() && IsReduced(meshes.at(static_cast<size_t>(node.mesh)).name)) {
            if (node.skin >= 0) AddBindposes(node); // the mesh can replace that of a figure
            return;
        }
        json object = {{"name", names[static_cast<size_t>(number)]}, {"components", {{{"Transform", DescribeTransform(node)}}}}};
        if (node.mesh >= 0) AddRenderer(node, meshes.at(static_cast<size_t>(node.mesh)), object["components"]);
        for (const int child : node.children) Add(child, object["children"]);
        siblings.push_back(std::move(object));
    }

    static json DescribeTransform(const tinygltf::Node& node) {
        const NodePose pose(node);
        return {{"localPosition", ToJson(&pose.position.x, 3)},
                {"localRotation", ToJson(&pose.rotation.x, 4)},
                {"localScale", ToJson(&pose.scale.x, 3)}};
    }

    void AddRenderer(const tinygltf::Node& node, const ModelMesh& mesh, json& components) const {
        const char* type = node.skin < 0 ? "MeshRenderer" : "SkinnedMeshRenderer";
        json fields = {{"sharedMaterials", json::array()}};
        for (const int material : mesh.materials) fields["sharedMaterials"].push_back(materials.For(material));
        // Settings can replace the materials above, but not the mesh of a figure, which is set
        // later.
        for (const Authored& settings : import.source.settings.For(type)) fields.update(*settings);
        const std::string reference = ReferenceTo(import, mesh.name);
        if (node.skin < 0) {
            components.push_back({{"MeshFilter", {{"sharedMesh", reference}}}});
            components.push_back({{type, fields}});
            return;
        }
        fields["sharedMesh"] = reference;
        AddBones(node, mesh, fields);
        components.push_back({{type, fields}});
    }

    std::vector<Matrix4x4> AddBindposes(const tinygltf::Node& node) const {
        const tinygltf::Skin& skin = model.skins.at(static_cast<size_t>(node.skin));
        const std::vector<float> numbers = file.Read(skin.inverseBindMatrices, 16);
        std::vector<Matrix4x4> bindposes(skin.joints.size());
        // Without matrices in the file, numbers is empty; with too few, the remaining joints keep
        // their initial pose.
        for (size_t i = 0; i < std::min(bindposes.size(), numbers.size() / 16); ++i) {
            std::copy_n(&numbers[16 * i], 16, bindposes[i].values);
            bindposes[i] = ModelFile::Turn(bindposes[i]);
        }
        json& poses = meshes.at(static_cast<size_t>(node.mesh)).fields["bindposes"] = json::array();
        for (const Matrix4x4& pose : bindposes) poses.push_back(ToJson(pose.values, 16));
        return bindposes;
    }

    // Bones keep the order of the skin's joints, which the bindposes share. The first one is the
    // root: its bindpose takes the mesh's bounds into its own space, in which localBounds are
    // given.
    void AddBones(const tinygltf::Node& node, const ModelMesh& mesh, json& fields) const {
        const std::vector<Matrix4x4> bindposes = AddBindposes(node);
        for (const int joint : model.skins[static_cast<size_t>(node.skin)].joints)
            fields["bones"].push_back("@" + import.name + "/" + paths.at(static_cast<size_t>(joint)));
        if (bindposes.empty()) return;
        const Bounds box = Move(mesh.bounds, bindposes[0]);
        fields["rootBone"] = fields["bones"][0];
        // Writes the center and the three floats behind it, so Bounds must hold six floats in a
        // row.
        fields["localBounds"] = ToJson(&box.center.x, 6);
    }
};

} // namespace

void ImportModel(Import& import) {
    const ModelFile file(import);
    Names names;
    const ModelMaterials materials(import, file, names);
    std::vector<ModelMesh> meshes;
    for (const tinygltf::Mesh& mesh : file.content.meshes) meshes.emplace_back(file, mesh, names.Add(mesh.name, "Mesh"));
    NodeTree tree(import, file, meshes, materials);
    import.Add<SceneObject>(import.name, tree.Describe(), {});
    for (ModelMesh& mesh : meshes) import.Add<Mesh>(mesh.name, mesh.fields, std::move(mesh.data));
    AddClips(import, file, tree.paths);
    materials.Add();
}

} // namespace Builder
