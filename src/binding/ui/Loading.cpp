/*
 * Gives scripts the image loaders, the prefab loaders with their Wait calls, and the node prefab
 * list with its elements.
 */
#include "binding/Table.h"
#include "ui/loading/PrefabLoaders.h"
#include "ui/loading/RawImageLoaders.h"

namespace Client {

using Game::LoadRawImage;
static void Bind(ClassTable<LoadRawImage>& type) { type.Function("SetTexture", &LoadRawImage::SetTexture).Fields("BundleName AssetName"); }
EXPOSE(ClassTable, LoadRawImage)

using Kestrom::LoadRawImageURL;
static void Bind(ClassTable<LoadRawImageURL>& type) {
    // The two spellings differ: url is the field itself, while URL goes through GetURL and SetURL,
    // so only assigning URL runs the setter.
    type.Fields("url").Variable("URL", &LoadRawImageURL::GetURL, &LoadRawImageURL::SetURL);
}
EXPOSE(ClassTable, LoadRawImageURL)

static void Bind(ClassTable<UIPrefabLoader>& type) { type.Function("Wait", &UIPrefabLoader::Wait); }
EXPOSE(ClassTable, UIPrefabLoader)
static void Bind(ClassTable<UIPrefabLoaderAsync>& type) {
    type.Function("Wait", &UIPrefabLoaderAsync::Wait).Variable("Prefab", &UIPrefabLoaderAsync::prefab);
}
EXPOSE(ClassTable, UIPrefabLoaderAsync)

static void Bind(ClassTable<NodePrefabElement>& type) {
    // An element can be made empty and given its prefab later, or made from a scene object at
    // once.
    type.Variable("prefab", &NodePrefabElement::prefab).Constructor<>().Constructor<SceneObject*>();
}
EXPOSE(ClassTable, NodePrefabElement)

using NodeList = NodePrefabList::List;
static void Bind(ClassTable<NodeList>& type) {
    // Index maps the script's subscript reads and writes to Get and Set; Count has no setter, so
    // the length changes through Add and Clear.
    type.Index(&NodeList::Get, &NodeList::Set)
        .Function("Add", &NodeList::Add)
        .Function("Clear", &NodeList::Clear)
        .ReadOnly("Count", &NodeList::GetCount);
}
EXPOSE(ClassTable, NodeList)
static void Bind(ClassTable<NodePrefabList>& type) { type.Variable("nodeList", &NodePrefabList::nodeList); }
EXPOSE(ClassTable, NodePrefabList)

} // namespace Client
