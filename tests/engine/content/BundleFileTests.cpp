/*
 * Writes bundle files, some sound and some damaged or greedy, and checks how far each gets: it
 * does not open, it opens but an asset fails, or the asset loads. Sound bundles come from the
 * fixture's texts or from a BundleWriter, odd ones are put together from the format's own structs.
 * Changed files are mostly sealed with a new checksum, or that check would turn them away before
 * the one under test. The handmade files are laid out as header, record and index, and the helpers
 * reckon their offsets from that.
 */
#include "ContentTest.h"
#include "builder/bundles/BundleWriter.h"
#include "builder/bundles/Bytes.h"
#include "builder/bundles/RecordWriter.h"
#include "engine/content/SceneAsset.h"
#include "engine/graphics/BuiltinAssets.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/platform/Debug.h"

#include <fstream>
#include <lz4.h>
#include <random>
#include <sstream>
#include <zlib.h>

using namespace Engine;

namespace {

std::string ReadFile(const std::string& path) {
    std::ostringstream bytes;
    // A file that cannot be opened gives an empty string and no error.
    bytes << std::ifstream(path, std::ios::binary).rdbuf();
    return std::move(bytes).str();
}
// The stream is gone at the end of the statement, so the bytes are written out before anyone opens
// the path. An older file there is replaced.
void WriteFile(const std::string& path, const std::string& bytes) { std::ofstream(path, std::ios::binary) << bytes; }

// Whoever makes a file on purpose can repair its checksum, too.
std::string Sealed(std::string file) {
    // The sum covers everything from byte 20 on. The field that holds it lies before that, so
    // storing it does not change what was summed. Sealing has to be the last change to a file, and
    // a file shorter than 20 bytes would make the length wrap round.
    const auto checksum = static_cast<uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(file.data()) + 20, file.size() - 20));
    std::memcpy(&file[offsetof(BundleFormat::Header, checksum)], &checksum, sizeof(checksum));
    return file;
}

TEST_F(ContentTest, ABundleThatOpensIsWhole) {
    texts.Add("court", "Arthur.asset", R"({ "Knight": { "motto": "Table", "friends": ["./lancelot.asset"] } })");
    texts.Add("court", "Lancelot.asset", R"({ "Knight": { "strength": 9 } })");
    const std::string path = Write("court"), whole = ReadFile(path);
    EXPECT_EQ(BundleFile(path).Name(), "court");
    std::fstream file(path, std::ios::binary | std::ios::in | std::ios::out);
    // The flush matters: BundleFile opens the path by itself and would not see a byte that still
    // waits in this stream.
    const auto change = [&](size_t place, char byte) { file.seekp(static_cast<std::streamoff>(place)).put(byte).flush(); };
    for (size_t i = 0; i < whole.size(); ++i) {
        // Flipping one bit gives a different byte whatever it was before, and the header's bytes
        // have their turn as well.
        change(i, static_cast<char>(whole[i] ^ 16));
        EXPECT_ANY_THROW(BundleFile{path}) << "byte " << i;
        change(i, whole[i]);
    }
    // Shows that the bytes were put back, so the failures above came from the single changes.
    EXPECT_NO_THROW(BundleFile{path});
    // The class throws where LoadFromFile gives null. The sizes are an empty file, cuts near the
    // start, one in the middle and one that lacks just the last byte.
    for (size_t size : {size_t{0}, size_t{10}, size_t{32}, whole.size() / 2, whole.size() - 1}) {
        WriteFile(path, whole.substr(0, size));
        EXPECT_FALSE(AssetBundle::LoadFromFile(path)) << size;
    }
    WriteFile(path, whole + "x");
    EXPECT_FALSE(AssetBundle::LoadFromFile(path));
    EXPECT_FALSE(AssetBundle::LoadFromFile(folder / "missing"));
    EXPECT_FALSE(AssetBundle::LoadFromFile(folder.path));
}

TEST_F(ContentTest, AFileCutShortWhileOpenFailsInItsLoadsAlone) {
    texts.Add("court", "Arthur.asset", R"({ "Knight": { "motto": "Table", "liege": "./uther.asset" } })");
    texts.Add("court", "Uther.asset", R"({ "Knight": { "strength": 9 } })");
    const Ref<AssetBundle> bundle = Open("court");
    const Ref<Object> uther = bundle->LoadAsset("uther");
    EXPECT_TRUE(uther);
    // The bundle is already open, so its index is known, but Arthur's record is no longer there to
    // read. Uther was loaded before and is still held, so he comes back as the same object.
    std::filesystem::resize_file(folder / "court", 40);
    EXPECT_FALSE(bundle->LoadAsset("arthur"));
    EXPECT_EQ(bundle->LoadAsset("uther"), uther);
}

TEST_F(ContentTest, WhateverAFileHoldsItsLoadsFailOrGiveSoundObjects) {
    // The texts hold nested objects, a reference from within the hall to its own child and one
    // from another asset, so that a flipped bit can hit many kinds of value.
    texts.Add("court", "Hall.prefab", R"({ "components": [ { "Door": { "owner": { "Knight": { "friends": [null] } } } } ],
        "children": [ { "name": "Table", "children": [ { "components": [ { "Door": { "leadsTo": "@Hall/Table" } } ] } ] } ] })");
    texts.Add("court", "Arthur.asset", R"({ "Knight": { "motto": "Table", "wounds": [1, 2, 3], "house": "hall.prefab" } })");
    std::vector<std::string> files = {ReadFile(Write("court"))};

    const Ref<Mesh> mesh = Cast<Mesh>(BuiltinAssets::Find("builtin/cube"));
    const std::vector<int> triangles = mesh->GetTriangles();
    const std::string data =
        Mesh::Pack(mesh->GetStreams(), std::vector<uint32_t>(triangles.begin(), triangles.end()), mesh->GetBoneWeights());
    Builder::BundleWriter writer("shapes");
    writer.Add({"assets/cube.glb", 0, {Builder::RecordWriter::Write(*mesh, {{}, {{mesh.Get(), data}}})}});
    files.push_back(writer.Finish({}));

    // Thousands of loads are expected to fail, and their messages would bury the rest.
    Debug::logEnabled = false;
    // A fixed seed gives the same damage in each run, so a failure can be repeated.
    std::mt19937 random(1);
    int loaded = 0;
    for (int i = 0; i < 6000; ++i) {
        std::string bytes = files[static_cast<size_t>(i % 2)];
        // One to three bits are flipped, behind the first 32 bytes. As 2 and 3 share no factor,
        // both files get each number of changes.
        for (int changes = 1 + i % 3; changes > 0; --changes)
            bytes[32 + random() % (bytes.size() - 32)] ^= static_cast<char>(1 << random() % 8);
        WriteFile(folder / "changed", Sealed(std::move(bytes)));
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(folder / "changed");
        std::filesystem::remove(folder / "changed"); // writing over it takes far longer
        if (!bundle) continue;
        for (const std::string& name : bundle->GetAllAssetNames()) loaded += bundle->LoadAsset(name) != nullptr;
        // The objects of a round are destroyed before the next, which keeps memory level and also
        // shows that whatever loaded can be taken down.
        bundle->Unload(true);
        Objects::Sweep();
    }
    Debug::logEnabled = true;
    // Guards the test itself: if nearly all files were refused on opening, the loads would hardly
    // be tried.
    EXPECT_GT(loaded, 1000);
}

// A bundle of one knight of 100 bytes, whose only field is unknown and of the first form.
std::string WithStrangeField(std::vector<BundleFormat::ValueForm> forms, std::vector<BundleFormat::Shape> structs) {
    using namespace BundleFormat;
    // The texts start at 0, 6, 13 and 20, the offsets that the entries below use. The length 20 is
    // given because of the zeros inside.
    const std::string texts = std::string("court\0knight\0oddity\0", 20) + std::string(Knight::StaticType().fullName) + '\0';
    // The second byte is the number of the knight's shape. The structs come first in the list of
    // shapes, so their count is that number.
    const std::string record = std::string("\1", 1) + static_cast<char>(structs.size()) + std::string(100, '\0');
    std::string index;
    // Copies an entry as it lies in memory. The order of these calls is the order of the lists in
    // the index and has to agree with the counts in its header.
    const auto add = [&](const auto& entry) { index.append(reinterpret_cast<const char*>(&entry), sizeof(entry)); };
    const auto count = [](const auto& list) { return static_cast<uint32_t>(list.size()); };
    const uint32_t size = count(record);
    add(IndexHeader{1, 1, 1, 0, count(structs) + 1, 1, count(forms), 1, count(texts)});
    // The stored and the full size are equal, here and in the header, as nothing is packed. The 6
    // is where the name starts in the texts.
    add(ObjectEntry{sizeof(Header), size, size, 6, 0, 0, 0});
    add(AssetEntry{6, 0, 1, 0});
    add(NameEntry{HashOf("knight"), 0});
    for (const Shape& shape : structs) add(shape);
    // The knight's own shape, with one field that starts at field 0. It has to follow the structs,
    // or the record would name the wrong shape.
    add(Shape{0, 0, 1, 0});
    add(FieldEntry{13, 0});
    for (const ValueForm form : forms) add(form);
    add(TextOffset{20});
    index += texts;

    const Header header{.fileSize = sizeof(Header) + size + index.size(), .indexStoredSize = count(index), .indexSize = count(index)};
    return Sealed(std::string(reinterpret_cast<const char*>(&header), sizeof(header)) + record + index);
}

TEST_F(ContentTest, ValuesOfNoSizeAndWithoutEndMakeNoBundle) {
    using namespace BundleFormat;
    const auto form = [](Kind kind, uint32_t number = 0) { return ValueForm{static_cast<uint32_t>(kind), number}; };
    constexpr uint32_t many = (1 << 24) - 1;
    // Tells apart the three ends a file can come to, as a refusal on opening and a failure on
    // loading are different promises.
    const auto load = [&](const std::vector<ValueForm>& forms, const std::vector<Shape>& structs = {}) -> std::string {
        WriteFile(folder / "court", WithStrangeField(forms, structs));
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(folder / "court");
        return !bundle ? "does not open" : bundle->LoadAsset("knight") ? "loads" : "fails";
    };
    // A form of an array is followed by that of its elements, so this is 7 times 7 bools: 49
    // bytes, which fit into the record's 100. The knight has no such field, and its value is
    // passed over.
    EXPECT_EQ(load({form(Kind::Array, 7), form(Kind::Array, 7), form(Kind::Bool)}), "loads");
    // About 2^48 bools have a size, just not one that the record can hold, so this shows when it
    // is loaded.
    EXPECT_EQ(load({form(Kind::Array, many), form(Kind::Array, many), form(Kind::Bool)}), "fails");
    // Elements of no size never run out of bytes, so counting through 2^48 of them would not end
    // in useful time. Such forms have to be refused before any load. An inner array of length 0 is
    // the same case.
    EXPECT_EQ(load({form(Kind::Array, many), form(Kind::Array, many), form(Kind::Record)}, {{Shape::Struct, 0, 0, 0}}), "does not open");
    EXPECT_EQ(load({form(Kind::Array, many), form(Kind::Array, many), form(Kind::Array, 0), form(Kind::Bool)}), "does not open");
    EXPECT_EQ(load({form(Kind::Record)}, {{0, 0, 0, 0}}), "does not open") << "a type in the place of a struct";
    // All these arrays together hold a single bool, so it is the depth and not the size that must
    // be refused.
    std::vector<ValueForm> deep(100000, form(Kind::Array, 1)); // the stack would not suffice
    deep.push_back(form(Kind::Bool));
    EXPECT_EQ(load(deep), "does not open");
}

// The place of a field in its type's list, from the distance between two pointers. The name must
// exist, since a failed search is not caught here.
uint32_t FieldOf(const Type& type, std::string_view name) { return static_cast<uint32_t>(type.FindField(name) - type.fields.data()); }

// Each is sound but for its greed.
TEST_F(ContentTest, SmallFilesTakeLittleMemory) {
    using namespace BundleFormat;
    const std::string plain = WithStrangeField({{static_cast<uint32_t>(Kind::Bool), 0}}, {});
    Header header;
    std::memcpy(&header, plain.data(), sizeof(header));
    // The index is the last part of the file, so its start follows from its size.
    const size_t start = plain.size() - header.indexSize;
    // The type of the value decides how many bytes are overwritten, so it must be that of the
    // field: the offset takes 64 bits, the sizes 32.
    const auto altered = [&](size_t place, auto value) {
        std::string file = plain;
        std::memcpy(&file[place], &value, sizeof(value));
        return Sealed(std::move(file));
    };
    const auto withLongTexts = [&](uint32_t more) {
        // The added zeros count as texts, so the index stays consistent. LZ4 packs them to about a
        // 255th: ten million become some 40 KB, a small file that asks for much memory.
        std::string index = plain.substr(start) + std::string(more, '\0'), packed(LZ4_compressBound(static_cast<int>(index.size())), '\0');
        // Refers into the index itself, so it has to be raised before the index is packed.
        uint32_t& textBytes = reinterpret_cast<IndexHeader*>(index.data())->textBytes;
        textBytes += more;
        packed.resize(LZ4_compress_default(index.data(), packed.data(), static_cast<int>(index.size()), static_cast<int>(packed.size())));
        // The record keeps its place and its bytes; just the sizes in the header change with the
        // packed index.
        Header longer = header;
        longer.fileSize = start + packed.size();
        longer.indexStoredSize = static_cast<uint32_t>(packed.size()), longer.indexSize = static_cast<uint32_t>(index.size());
        return Sealed(std::string(reinterpret_cast<const char*>(&longer), sizeof(longer)) +
                      plain.substr(sizeof(longer), start - sizeof(longer)) + packed);
    };
    // In the record a friend is one zero byte, which means nobody, but in the loaded list it takes
    // a whole Ref. So the count is what makes the load greedy.
    const auto withFriends = [&](size_t count) {
        Builder::Record record{.name = "knight", .parts = {{&Knight::StaticType(), {FieldOf(Knight::StaticType(), "friends")}}}};
        Builder::AppendSize(record.values, count);
        record.values.append(count, '\0');
        Builder::BundleWriter writer("court");
        writer.Add({"assets/knight.asset", 0, {std::move(record)}});
        return writer.Finish({});
    };
    // The entry of the one object comes right after the index header.
    const size_t object = start + sizeof(IndexHeader);
    // A place outside the file can be seen from the index and stops the opening. A full size of
    // 2^30 for 102 stored bytes, or too long a list, fails just the load. The usual cases show
    // that the limits leave room for honest files.
    const std::tuple<const char*, std::string, const char*> cases[] = {
        {"as it is", plain, "loads"},
        {"an index of a usual kind", withLongTexts(1000), "loads"},
        {"an index of little but zeros", withLongTexts(10'000'000), "does not open"},
        {"a record behind the end", altered(object + offsetof(ObjectEntry, offset), uint64_t{1} << 40), "does not open"},
        {"a record across the end", altered(object + offsetof(ObjectEntry, storedSize), ~0u), "does not open"},
        {"a record larger than its bytes can tell", altered(object + offsetof(ObjectEntry, size), 1u << 30), "fails"},
        {"many friends", withFriends(1'000'000), "loads"},
        {"more friends than anybody has", withFriends(40'000'000), "fails"},
    };
    for (const auto& [what, file, expected] : cases) {
        WriteFile(folder / "court", file);
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(folder / "court");
        EXPECT_STREQ(!bundle ? "does not open" : bundle->LoadAsset("knight") ? "loads" : "fails", expected) << what;
        if (bundle) bundle->Unload(true);
    }
}

// Their index says the same again and again.
TEST_F(ContentTest, ManyAssetsMayNeedTheSame) {
    Builder::BundleWriter writer("crowd");
    for (int i = 0; i < 1000; ++i) {
        Builder::Record record{.name = "k", .parts = {{&Knight::StaticType()}}};
        // Each asset links to the same 200, which makes 200000 links that differ little. A limit
        // on how well an index may be packed must still let this one pass.
        for (int link = 0; link < 200; ++link)
            record.links.push_back({"assets/" + std::to_string(link) + ".asset", "k", &Knight::StaticType()});
        writer.Add({"assets/" + std::to_string(i) + ".asset", 0, {std::move(record)}});
    }
    WriteFile(folder / "crowd", writer.Finish([](const std::string&) { return "crowd"; }));
    EXPECT_EQ(BundleFile(folder / "crowd").assets.size(), 1000u);
}

// Scene objects without components, by the references of each one's list of children: 2k + 1 is object k.
Builder::Record Tree(const std::string& name, const std::vector<std::vector<size_t>>& children) {
    const Type& type = SceneObject::StaticType();
    Builder::Record record{.name = name};
    for (const std::vector<size_t>& references : children) {
        // The values below follow the order of these fields: first an empty list of components,
        // then the count of children and their references.
        record.parts.push_back({&type, {FieldOf(type, "components"), FieldOf(type, "children")}});
        Builder::AppendSize(record.values, 0);
        Builder::AppendSize(record.values, references.size());
        for (size_t reference : references) Builder::AppendSize(record.values, reference);
    }
    return record;
}

// Each would end the program once somebody walked the objects.
TEST_F(ContentTest, ObjectsThatAreNoTreesAreDamagedRecords) {
    std::vector<std::vector<size_t>> deep(100000);
    // Object i has i + 1 as its child, and 2(i + 1) + 1 is 2i + 3. The last one has none.
    for (size_t i = 0; i + 1 < deep.size(); ++i) deep[i] = {2 * i + 3};
    // An even reference above 0 means a link, and 2 is the first: this root claims the root of
    // another asset as its child.
    Builder::Record stolen = Tree("stolen", {{2}});
    stolen.links = {{"assets/tree.prefab", "tree", &SceneObject::StaticType()}};

    Builder::BundleWriter writer("wood");
    const auto add = [&](Builder::Record record) { writer.Add({"assets/" + record.name + ".prefab", 0, {std::move(record)}}); };
    // The one sound tree: the root has objects 1 and 2, and object 1 has object 3, which makes the
    // four transforms counted at the end.
    add(Tree("tree", {{3, 5}, {7}, {}, {}}));
    add(Tree("itself", {{1}}));
    // Objects 1 and 2 are each other's child, apart from the root. A walk that starts at the root
    // would not meet them.
    add(Tree("ring", {{}, {5}, {3}}));
    // Object 2 is a child of both the root and object 1; in the next record the same parent names
    // its child twice.
    add(Tree("shared", {{3, 5}, {5}, {}}));
    add(Tree("twice", {{3, 3}, {}}));
    add(Tree("deep", deep));
    add(std::move(stolen));
    add({.name = "door", .parts = {{&Door::StaticType()}}});
    // The values are a list of one object, which is null.
    add({.name = "scene", .parts = {{&SceneAsset::StaticType(), {FieldOf(SceneAsset::StaticType(), "objects")}}}, .values = {1, 0}});
    add({.name = "loose", .parts = {{&Knight::StaticType()}, {&Door::StaticType()}}});
    WriteFile(folder / "wood", writer.Finish([](const std::string&) { return "wood"; }));

    // Static, so the lambda can reach it without a capture; it is cleared because the test may run
    // more than once in one process.
    static std::string errors;
    errors.clear();
    const Delegate<void(const std::string&, const std::string&, LogType)> note = [](const std::string& text, const std::string&, LogType) {
        errors += text + "\n";
    };
    Debug::messageReceived += note;
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(folder / "wood");
    // Loaded and held before the stolen record is tried, so that a wrongly accepted claim would
    // show as a parent on this tree.
    const Ref<SceneObject> tree = bundle->LoadAsset<SceneObject>("tree");
    std::string expected;
    for (const char* name : {"itself", "ring", "shared", "twice", "deep", "stolen", "door", "scene", "loose"}) {
        EXPECT_FALSE(bundle->LoadAsset(name)) << name;
        expected += std::string("[AssetBundle]wood: ") + name + ", damaged record\n";
    }
    Debug::messageReceived -= note;
    // The whole text is compared, so a second message for an asset, or one of another kind, fails
    // as well.
    EXPECT_EQ(errors, expected);
    EXPECT_FALSE(tree->transform->GetParent());
    EXPECT_EQ(tree->GetComponentsInChildren<Transform>(true).size(), 4u);
}

TEST_F(ContentTest, AssetsMayFormAChainOfAnyLength) {
    constexpr int length = 100000;
    const auto pathOf = [](int number) { return "assets/" + std::to_string(number) + ".asset"; };
    Builder::BundleWriter writer("chain");
    for (int i = 0; i < length; ++i) {
        Builder::Record record{.name = "k", .parts = {{&Knight::StaticType(), {FieldOf(Knight::StaticType(), "liege")}}}};
        // Each knight's liege is the first link of his own record, which leads to the next asset;
        // the last has none and ends the chain.
        Builder::AppendSize(record.values, i + 1 < length ? 2 : 0); // the first link, or none
        if (i + 1 < length) record.links = {{pathOf(i + 1), "k", &Knight::StaticType()}};
        writer.Add({pathOf(i), 0, {std::move(record)}});
    }
    WriteFile(folder / "chain", writer.Finish([](const std::string&) { return "chain"; }));
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(folder / "chain");
    // This one load brings in all 100000 knights. A loader that called itself for each link would
    // run out of stack.
    Ref<Knight> first = bundle->LoadAsset<Knight>("0");
    int found = 0;
    for (const Knight* knight = first.Get(); knight; knight = knight->liege.Get()) ++found;
    EXPECT_EQ(found, length);
    // Lets go of the only Ref held here. Each knight holds the next, so taking the chain down must
    // not nest a call for each one either.
    first = nullptr;
    Resources::UnloadUnusedAssets();
    Resources::Sweep();
    EXPECT_TRUE(Resources::FindObjectsOfTypeAll(Knight::StaticType()).empty());
}

TEST_F(ContentTest, AssetsAnswerToThreeNamesAndTheAskedType) {
    // The sprites point to a texture that is never written. The notes below tell the writer to
    // store a link to the path and name of the real one instead.
    const Ref<Texture2D> texture = New<Texture2D>(), standIn = New<Texture2D>();
    const Ref<Sprite> whole = New<Sprite>(), part = New<Sprite>();
    texture->name = whole->name = "Icon", part->name = "arrow";
    texture->width = 2, texture->height = 1;
    whole->texture = part->texture = standIn;
    const std::string path = "assets/ui/icon.png";
    // The second list gives the raw data of the texture: 2 times 1 pixels of four bytes make the
    // eight characters.
    const Builder::ObjectNotes notes{{{standIn.Get(), {path, "Icon", &Texture2D::StaticType()}}}, {{texture.Get(), "12345678"}}};
    Builder::BundleWriter writer("ui");
    const auto record = [&](Object& object) { return Builder::RecordWriter::Write(object, notes); };
    // The order counts: the first object is the main one, which a load without a type returns.
    writer.Add({path, 0, {record(*texture), record(*whole), record(*part)}});
    writer.Add({"assets/zoo/icon.asset", 0, {record(*New<Knight>())}});
    WriteFile(folder / "ui", writer.Finish([](const std::string&) { return "ui"; }));
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(folder / "ui");

    const Ref<Texture2D> loaded = bundle->LoadAsset<Texture2D>("icon");
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->name + std::to_string(loaded->width), "Icon2");
    const auto bytes = loaded->GetRawTextureData();
    EXPECT_EQ(std::string(reinterpret_cast<const char*>(bytes.data()), bytes.size()), "12345678");
    // The whole path, the file name with its ending and the bare name all lead to the asset, in
    // upper or lower case.
    for (const char* name : {"assets/ui/icon.png", "ICON.png", "Icon", "Assets/UI/Icon.PNG"}) {
        const Ref<Sprite> sprite = bundle->LoadAsset<Sprite>(name);
        ASSERT_TRUE(sprite) << name;
        EXPECT_EQ(sprite->name, "Icon");
        EXPECT_EQ(sprite->texture, loaded);
        EXPECT_EQ(bundle->LoadAsset(name), loaded.Get()) << "the main object";
    }
    // Two assets answer to the bare name, and the asked type chooses between them. With the ending
    // .png just one is left, which holds no knight.
    EXPECT_TRUE(bundle->LoadAsset<Knight>("icon")) << "the second asset of that name";
    EXPECT_FALSE(bundle->LoadAsset<Knight>("icon.png"));
    // Part of a path is no name, and neither is the empty string; a type that no asset of that
    // name has gives null.
    EXPECT_FALSE(bundle->LoadAsset("ui/icon.png") || bundle->LoadAsset("") || bundle->LoadAsset<Door>("icon"));
    // The name of an object within an asset does not count as a name in the bundle.
    EXPECT_TRUE(bundle->Contains("icon.asset") && !bundle->Contains("arrow"));
    EXPECT_EQ(bundle->GetAllAssetNames(), (std::vector<std::string>{"assets/ui/icon.png", "assets/zoo/icon.asset"}));

    std::string names;
    for (const Ref<Object>& object : bundle->LoadAssetWithSubAssets("icon")) names += object->ToString() + " ";
    EXPECT_EQ(names, "Icon (Engine.Texture2D) Icon (Engine.Sprite) arrow (Engine.Sprite) ");
    EXPECT_EQ(bundle->LoadAssetWithSubAssets("icon", Sprite::StaticType()).size(), 2u);
}

// A later client has renamed, dropped and retyped fields.
TEST_F(ContentTest, AnOldBundleStillLoads) {
    texts.Add("court", "Arthur.asset", R"({ "Knight": { "strength": 7, "speed": 3, "motto": "Table", "wounds": [1, 2],
        "liege": { "Knight": { "name": "Uther", "motto": "Wall" } }, "friends": [null, "@Uther"] } })");
    const Ref<AssetBundle> bundle = Open("court");
    // Changes the type itself, which the whole program shares, to play the later client. This
    // comes after the bundle was made, so the file still describes the old fields.
    auto& fields = const_cast<std::vector<Field>&>(Knight::StaticType().fields);
    const std::vector<Field> before = fields;
    for (Field& field : fields) {
        if (field.name == "speed") field.name = "pace";
        if (field.name == "wounds") field.type = &ValueTypeOf<std::vector<int>>();
    }
    std::erase_if(fields, [](const Field& field) { return field.name == "strength"; });
    const Ref<Knight> arthur = bundle->LoadAsset<Knight>("arthur");
    // Put back before the first assertion, since ASSERT_TRUE leaves the test at once and would
    // hand the changed type on to later tests.
    fields = before;
    ASSERT_TRUE(arthur && arthur->liege);
    // Both fields keep what a new knight has, 2.5 in sum; values read from the file would give 7 +
    // 3 = 10.
    EXPECT_EQ(arthur->strength + arthur->speed, 2.5f);
    // A list whose element type has changed is passed over, not converted.
    EXPECT_TRUE(arthur->wounds.empty());
    // These fields are unchanged and must come out right, although values around them were
    // skipped.
    EXPECT_EQ(arthur->motto + arthur->liege->motto, "TableWall");
    EXPECT_EQ(arthur->friends, (std::vector<Ref<Knight>>{nullptr, arthur->liege}));
}

} // namespace
