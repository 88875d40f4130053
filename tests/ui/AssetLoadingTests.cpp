/*
 * Checks loading at run time: pictures from files and web addresses into a RawImage, and prefabs
 * that are fetched once their place on the screen is active. The fixture writes three pictures and
 * runs a web server whose "/slow1" answer is held until slow.LetGo. A test can thus start a slow
 * load, overtake it with a quicker one, and then let the late answer come to see that it changes
 * nothing. Widths identify the pictures, and callbacks leave their marks in static variables
 * because they are plain function pointers.
 */
#include "assets/AssetsTest.h"
#include "engine/graphics/Texture2D.h"
#include "engine/ui/layout/SizeFitters.h"
#include "support/WebServer.h"
#include "ui/binding/ValueBinds.h"
#include "ui/graphics/ImageExtensions.h"
#include "ui/loading/PrefabLoaders.h"

using namespace Kestrom;
using Client::UIPrefabLoaderAsync;
using Client::RawImageExtensions::LoadSprite;

namespace {

// Pictures 1, 2 and 3 pixels wide, from a folder and a server that holds "/slow1" back.
struct LoadingTest : AssetsTest {
    // Declared before web, whose handler uses it: members are destroyed in reverse order, so the
    // server goes first.
    HeldAnswers slow;
    WebServer web{[this](const httplib::Request& request, httplib::Response& response) {
        if (request.path == "/slow1") return slow.Give(response, Files::Read(FileOf(1)), "image/png");
        // The last character of the path picks the file, so "/3" gives art/3.png. For "/0" there
        // is no file, and the answer is a text with no error status: a load that succeeds but
        // brings no picture.
        const auto file = folder / ("art/" + request.path.substr(request.path.size() - 1) + ".png");
        std::filesystem::exists(file) ? response.set_content(Files::Read(file), "image/png") : response.set_content("none", "text/plain");
    }};
    SceneObject& object = *SceneObject::Make("Picture");

    LoadingTest() {
        for (int width = 1; width <= 3; ++width)
            WritePicture("art/" + std::to_string(width) + ".png", width, std::vector<Pixel>(static_cast<size_t>(width), {255, 0, 0, 255}));
    }
    // Lets a held answer out before the members, the server among them, are torn down.
    ~LoadingTest() override { slow.LetGo(); }
    void LetSlowOneCome() {
        slow.LetGo();
        Until([this] { return slow.sent == 1; });
        // Sent is not yet received: the client gets a few frames to take in the late answer and
        // possibly act on it.
        Frames(5);
    }
    std::string FileOf(int width) const { return (folder / ("art/" + std::to_string(width) + ".png")).string(); }
    // 0 means no texture, which no picture here can be mistaken for, as they start at 1.
    static int WidthOf(const UI::RawImage& image) { return image.GetTexture() ? image.GetTexture()->width : 0; }
};

TEST_F(LoadingTest, TheLastAddressWins) {
    auto& image = *object.AddComponent<UI::RawImage>();
    auto& loader = *object.AddComponent<LoadRawImageURL>();
    EXPECT_FALSE(image.GetEnabled()) << "there is nothing to see";
    loader.autoFitNativeSize = loader.autoUpdateAspectRatio = true;
    auto& fitter = *object.AddComponent<UI::AspectRatioFitter>();

    loader.SetURL(FileOf(2));
    // Checked without running a frame: a file is shown by the time SetURL returns. Two pixels in a
    // row 2 wide make it 1 high, hence the size (2, 1) and the ratio 2.
    EXPECT_EQ(WidthOf(image), 2);
    EXPECT_TRUE(image.GetEnabled());
    EXPECT_EQ(image.GetRectTransform()->GetRect().GetSize(), Vector2(2, 1));
    EXPECT_EQ(fitter.GetAspectRatio(), 2);

    loader.SetURL(web.Url("/slow1"));
    // The request has to be at the server before the next address is set, or nothing would be
    // overtaken.
    Until([&] { return slow.asked == 1; });
    loader.SetURL(web.Url("/3"));
    loader.SetEnabled(false); // which stops no load
    Until([&] { return WidthOf(image) == 3; });
    LetSlowOneCome();
    EXPECT_EQ(WidthOf(image), 3);
    loader.SetURL("");
    EXPECT_EQ(WidthOf(image), 3);
    EXPECT_EQ(log, "");

    // No connection is expected here, so the load fails before any answer. That is logged and
    // leaves the picture alone, unlike the cases below.
    loader.SetURL("http://127.0.0.1:1/picture");
    Until([&] { return !log.empty(); });
    EXPECT_TRUE(log.starts_with("Load image from url failed: ")) << log;
    EXPECT_EQ(WidthOf(image), 3) << "a bad line takes nothing away";
    // An answer that is no picture, a file that does not exist, and a file that is no picture.
    // Each clears the image, which is given picture 1 beforehand so that there is something to
    // clear.
    for (const std::string& none : {web.Url("/0"), (folder / "nowhere.png").string(), (folder / "project.json").string()}) {
        loader.SetURL("file://" + FileOf(1));
        Until([&] { return WidthOf(image) == 1; });
        EXPECT_TRUE(image.GetEnabled());
        loader.SetURL(none);
        Until([&] { return !image.GetTexture(); });
        EXPECT_FALSE(image.GetEnabled()) << none;
    }
}

TEST_F(LoadingTest, APictureFollowsItsVariable) {
    object.SetActive(false);
    const Ref<UIVariable> variable = New<UIVariable>(UIVariable::Authored{.name = "face", .type = UIVariableType::String});
    object.AddComponent<UIVariableTable>()->variables = {variable};
    auto& image = *object.AddComponent<UI::RawImage>();
    object.AddComponent<LoadRawImageURL>();
    object.AddComponent<UIVariableBindRawImageURL>()->urlBind = "face";
    // Set before the object wakes, so the bind has to pick up a value that is already there. The
    // later change must arrive without a frame in between.
    variable->SetString(FileOf(1));
    object.SetActive(true);
    EXPECT_EQ(WidthOf(image), 1);
    variable->SetString(FileOf(3));
    EXPECT_EQ(WidthOf(image), 3);
}

TEST_F(LoadingTest, OfTwoSpritesForAnImageTheLastWins) {
    static std::string told;
    told.clear();
    auto& image = *object.AddComponent<UI::RawImage>();
    // A texture the image did not load itself. Replacing it must not destroy it.
    const Ref<Texture2D> shared = New<Texture2D>(7, 7);
    image.SetTexture(shared.Get());
    LoadSprite(
        image, web.Url("/slow1"), +[] { told += "1"; });
    Until([&] { return slow.asked == 1; });
    LoadSprite(
        image, FileOf(2), +[] { told += "2"; });
    Until([&] { return !told.empty(); });
    LetSlowOneCome();
    EXPECT_EQ(told, "2");
    EXPECT_EQ(WidthOf(image), 2);
    EXPECT_TRUE(ObjectHeader::IsAlive(shared.Get())) << "others may show it, too";

    // This one was loaded for the image alone. Once it is replaced, nothing but a weak reference
    // is left, and the sweep must free it.
    const WeakRef<Texture> own = image.GetTexture();
    LoadSprite(image, FileOf(3), {});
    Until([&] { return WidthOf(image) == 3; });
    Objects::Sweep();
    EXPECT_FALSE(own) << "nobody else has that";
    EXPECT_EQ(log, "");
}

// Lists ask again whenever a row changes.
TEST_F(LoadingTest, APictureThatIsOnItsWayComesOnceHoweverOftenItIsAskedFor) {
    static int shown;
    shown = 0;
    auto& image = *object.AddComponent<UI::RawImage>();
    for (int i = 0; i < 3; ++i) {
        LoadSprite(
            image, web.Url("/slow1"), +[] { ++shown; });
        // Waits in the first round until the request has reached the server; later rounds pass at
        // once. All three callbacks are then served by that one request.
        Until([&] { return slow.asked > 0; });
    }
    slow.LetGo();
    Until([&] { return shown == 3; });
    EXPECT_EQ(slow.asked, 1);
    EXPECT_EQ(WidthOf(image), 1);
}

TEST_F(LoadingTest, PartsOfScreensComeWhenTheyAreShown) {
    static std::string told;
    told.clear();
    Write("assets/parts/Bag.prefab", R"({ "name": "Bag" })");
    StartClient();
    object.SetActive(false);
    auto& loader = *object.AddComponent<UIPrefabLoaderAsync>();
    loader.prefab = {"parts", "bag.prefab"};
    // Must never be told: the object is switched off before the part arrives, and "first " is
    // missing from the text expected below.
    loader.Wait(+[](SceneObject*) { told += "first "; });
    object.SetActive(true);
    object.SetActive(false); // before anything came
    Frames(50);
    EXPECT_EQ(object.transform->GetChildCount(), 0);
    loader.Wait(+[](SceneObject* part) { told += part->name + " "; });
    object.SetActive(true);
    Until([&] { return !told.empty(); });
    // The part is there by now, so the callback runs within Wait. No frame passes before the
    // check.
    loader.Wait(+[](SceneObject* part) { told += part->transform->GetParent()->GetName(); });
    EXPECT_EQ(told, "Bag(Clone) Picture");
    // Switching off and on again must not make a second part.
    object.SetActive(false);
    object.SetActive(true);
    Frames(20);
    EXPECT_EQ(object.transform->GetChildCount(), 1);
    EXPECT_EQ(log, "");

    DestroyNow(&object);
    Frames(40 * 20);
    EXPECT_EQ(OpenBundles(), 0u);
}

} // namespace
