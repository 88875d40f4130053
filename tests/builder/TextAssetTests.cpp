/*
 * Writes single assets as JSON, turns them into a bundle and checks that the values arrive in the
 * loaded object, or that each mistake is told with its line and its path. One type, described at
 * the top, has a field for each kind of value the text can hold, and its starting values are the
 * defaults the tests count on. Texts have to be added before the bundle is written, and loading
 * goes through the file on disk, so writing and reading are tested together.
 */
#include "builder/TextBundles.h"
#include "engine/content/AssetBundle.h"
#include "engine/object/EngineEvent.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

// The values are single bits, so a list of names can be joined into one number.
enum class Mood { Calm = 1, Angry = 2, Hungry = 4 };
ENGINE_ENUM(Mood, Calm, Angry, Hungry)

struct AssetName {
    // Filled from a path in the text, it keeps the names of bundle and asset and not a reference
    // to the object.
    std::string bundleName, assetName;
    static void Describe(TypeBuilder<AssetName>& type) {
        type.Field("bundleName", &AssetName::bundleName).Field("assetName", &AssetName::assetName);
    }
};

struct Ware {
    std::string label;
    // The default shows in a list when an element leaves the price out.
    int price = 1;
    static void Describe(TypeBuilder<Ware>& type) { type.Field("label", &Ware::label).Field("price", &Ware::price); }
};

// The starting values matter: a field written with the same value as a new Shop has is not stored
// in the bundle.
struct Shop : Object {
    ENGINE_TYPE(Shop, Object)
public:
    bool isOpen = false;
    uint8_t rooms = 1;
    double width = 2.5;
    std::string motto = "none";
    Vector3 door;
    Quaternion turn;
    Color32 paint;
    Color light;
    Mood mood = Mood::Calm;
    LayerMask walls;
    AnimationCurve crowd;
    Gradient sky;
    std::vector<Ware> wares;
    std::array<int, 2> hours = {8, 18};
    std::vector<uint8_t> openDays; // switches
    AssetName owner;
    Ref<Shop> neighbour;
    WeakRef<Shop> rival;
    std::vector<Ref<Shop>> branches;
    EngineEvent<> onOpen;

    int rings = 0;
    // Adds its argument, so the sum proves both that the event called it and that the number
    // written in the text came along.
    void Ring(int times) { rings += times; }
};
ENGINE_DESCRIBE(Shop) {
    type.Field("isOpen", &Shop::isOpen)
        .Field("rooms", &Shop::rooms)
        .Field("width", &Shop::width)
        .Field("motto", &Shop::motto)
        .Field("door", &Shop::door)
        .Field("turn", &Shop::turn)
        .Field("paint", &Shop::paint)
        .Field("light", &Shop::light)
        .Field("mood", &Shop::mood)
        .Field("walls", &Shop::walls)
        .Field("crowd", &Shop::crowd)
        .Field("sky", &Shop::sky)
        .Field("wares", &Shop::wares)
        .Field("hours", &Shop::hours)
        .Field("openDays", &Shop::openDays)
        .Field("owner", &Shop::owner)
        .Field("neighbour", &Shop::neighbour)
        .Field("rival", &Shop::rival)
        .Field("branches", &Shop::branches)
        .Field("onOpen", &Shop::onOpen)
        .Method("Ring", &Shop::Ring);
}

struct TextAssetTest : testing::Test {
    const TemporaryFolder folder;
    const std::string file = folder / "town";
    Builder::TextBundles bundles;

    ~TextAssetTest() override {
        AssetBundle::UnloadAllAssetBundles(true);
        Objects::Sweep();
    }

    // The shop of that name out of the bundle "town".
    Ref<Shop> Load(const std::string& name) {
        // Each call writes the bundle anew to the same file and then loads it, so all texts must
        // have been added by then.
        bundles.Write("town", file);
        return AssetBundle::LoadFromFile(file)->LoadAsset<Shop>(name);
    }
};

TEST_F(TextAssetTest, EveryKindOfValueArrives) {
    // Gives layer 3 a name, so the mask "Wall" becomes 1 << 3 = 8.
    LayerMask::names[3] = "Wall";
    bundles.Add("people", "npc/Smith.asset", R"({ "Shop": {} })");
    // The note after the brace must be skipped, while the comment signs inside the motto are part
    // of the string and have to stay.
    bundles.Add("town", "town/Forge.asset", R"({ "Shop": {  // the only one
        "isOpen": true, "rooms": 255, "width": 7.25, "motto": "Iron /* and */ coal",
        "door": [1, -2, 3.5], "turn": [0, 90, 0], "paint": "#FF800040", "light": [0.5, 1, 0], "mood": ["Angry", "Hungry"], "walls": "Wall",
        "crowd": { "linear": [[0, 0], [1, 2], [3, 0]] }, "sky": { "colors": [[0, "#FF0000"], [1, "#0000FF"]], "alphas": [[0.5, 0.25]] },
        "wares": [{ "label": "nail" }, { "label": "axe", "price": 30 }], "hours": [6, 22], "openDays": [true, false, 1],
        "owner": "npc/Smith.asset",
        "neighbour": { "Shop": { "name": "Annexe", "neighbour": null, "branches": ["@Annexe"] } },
        "rival": "npc/smith.asset", "branches": ["@Annexe", "./forge.asset", "@Forge"],
        "onOpen": [{ "target": "@Annexe", "method": "Ring", "mode": 2, "argument": 3 }] } })");
    bundles.Write("people", file);
    // The order is needed: both bundles use the same file, so Smith has to be loaded before Load
    // writes "town" over it. The declarations run from left to right.
    const Ref<Shop> smith = AssetBundle::LoadFromFile(file)->LoadAsset<Shop>("smith"), forge = Load("forge");
    EXPECT_EQ(forge->name, "Forge");
    EXPECT_TRUE(forge->isOpen);
    EXPECT_EQ(forge->rooms, 255);
    EXPECT_EQ(forge->width, 7.25);
    EXPECT_EQ(forge->motto, "Iron /* and */ coal");
    EXPECT_EQ(forge->door, Vector3(1, -2, 3.5));
    EXPECT_EQ(forge->turn, Quaternion::Euler(0, 90, 0));
    EXPECT_EQ(forge->paint, (Color32{255, 128, 0, 64}));
    EXPECT_EQ(forge->light, (Color{0.5, 1, 0, 1}));
    // Angry and Hungry are 2 and 4, joined to 6.
    EXPECT_EQ(static_cast<int>(forge->mood), 6);
    EXPECT_EQ(forge->walls.value, 8);
    // Halfway between the keys (1, 2) and (3, 0) a linear curve stands at 1.
    EXPECT_FLOAT_EQ(forge->crowd.Evaluate(2), 1);
    // The middle between red and blue. The single alpha key holds for the whole length.
    EXPECT_EQ(forge->sky.Evaluate(0.5), (Color{0.5, 0, 0.5, 0.25}));
    ASSERT_EQ(forge->wares.size(), 2u);
    // The nail has no price written and keeps 1, the axe has 30, so the sum is 31.
    EXPECT_EQ(forge->wares[1].label + std::to_string(forge->wares[0].price + forge->wares[1].price), "axe31");
    EXPECT_EQ(forge->hours, (std::array{6, 22}));
    EXPECT_EQ(forge->openDays, (std::vector<uint8_t>{1, 0, 1}));
    EXPECT_EQ(forge->owner.bundleName + ":" + forge->owner.assetName, "people:smith.asset");

    const Ref<Shop> annexe = forge->neighbour;
    ASSERT_TRUE(annexe);
    EXPECT_EQ(annexe->name, "Annexe");
    // Annexe is written inside Forge and names itself in its own list.
    EXPECT_EQ(annexe->branches, std::vector{annexe});
    EXPECT_EQ(forge->rival, smith.Get());
    // The file's own path and "@Forge" both lead back to the object being loaded, not to a second
    // copy.
    EXPECT_EQ(forge->branches, (std::vector{annexe, forge, forge}));
    forge->onOpen.Invoke();
    EXPECT_EQ(annexe->rings, 3);
}

// Three of the four fields repeat the defaults of a new Shop. Only the width, 3 instead of 2.5, is
// left to store.
TEST_F(TextAssetTest, OnlyWhatDiffersFromANewObjectIsStored) {
    bundles.Add("town", "a.asset", R"({ "Shop": { "rooms": 1, "motto": "none", "hours": [8, 18], "width": 3 } })");
    Load("a");
    const BundleFile bundle(file);
    ASSERT_EQ(bundle.fields.size(), 1u);
    EXPECT_EQ(bundle.Text(bundle.fields[0].name), "width");
}

// Every wrong field stands on a line of its own or at an index of its own, so the message shows
// whether the place is right. The "null" in the branches is allowed and gets no message, and 256
// is one more than the 8 bits of `rooms` can hold.
TEST_F(TextAssetTest, TenMistakesAreToldWithTheirPlaces) {
    bundles.Add("town", "town/forge.asset", R"({ "Shop": {
        "isOpen": 1,
        "rooms": 256,
        "colour": "#FFFFFF",
        "door": [1, 2],
        "mood": ["Angry", "Sad"],
        "wares": [
            { "label": "nail" },
            { "label": "axe", "price": "dear" } ],
        "neighbour": "town/market.asset",
        "rival": "@Annexe",
        "branches": [ null, { "Shed": {} }, "town/plan.tga" ],
        "paint": "#12345G"
    } })");
    std::string told;
    try {
        bundles.Write("town", file);
    } catch (const std::runtime_error& error) {
        told = error.what();
    }
    EXPECT_EQ(told, R"(town/forge.asset:2: Shop.isOpen: expected true or false
town/forge.asset:3: Shop.rooms: expected a whole number of 8 bits
town/forge.asset:4: Shop.colour: Shop has no such field
town/forge.asset:5: Shop.door: expected 3 numbers
town/forge.asset:6: Shop.mood[1]: there is no Mood "Sad": expected Calm, Angry or Hungry
town/forge.asset:9: Shop.wares[1].price: expected a number
town/forge.asset:10: Shop.neighbour: there is no "town/market.asset"
town/forge.asset:11: Shop.rival: there is no Shop "Annexe" in this file
town/forge.asset:12: Shop.branches[1]: there is no type Shed
town/forge.asset:12: Shop.branches[2]: "town/plan.tga" is of no kind that can be used: save sounds as .ogg or .wav, pictures as .png or .jpg
town/forge.asset:13: Shop.paint: expected "#RRGGBB" or "#RRGGBBAA"
)");
    // The mistakes are told before anything is written, so a failed build leaves no half-made
    // bundle behind.
    EXPECT_FALSE(std::filesystem::exists(file));
}

TEST_F(TextAssetTest, ASyntaxErrorNamesItsLine) {
    bundles.Add("town", "a.asset", "{ \"Shop\": {\n \"rooms\": 3,,\n } }");
    try {
        bundles.Write("town", file);
        FAIL();
    } catch (const std::runtime_error& error) {
        EXPECT_TRUE(std::string(error.what()).starts_with("a.asset:2: syntax error")) << error.what();
    }
}

} // namespace
