/*
 * Checks that images bound to an asset variable end up with the asset it named last, and that the
 * bundles loaded on the way are closed again. Open starts the client, slows the server down and
 * builds an inactive screen with a variable table, a widget and a bind. A test names the variable
 * in the bind, switches the screen on, and lets Show change the variable faster than the assets
 * arrive. It then polls with Until and checks the widget, the number of open bundles and the log.
 * The last case leaves the variables out and calls ImageExtensions directly.
 */
#include "assets/AssetsTest.h"
#include "assets/pools/SpritePool.h"
#include "assets/pools/TexturePool.h"
#include "engine/scene/Instantiate.h"
#include "ui/binding/ValueBinds.h"
#include "ui/graphics/ImageExtensions.h"

using namespace Kestrom;

namespace {

// A picture that follows a variable, while what it names is still on its way.
struct AssetBindTest : AssetsTest {
    Ref<UIVariable> variable = New<UIVariable>(UIVariable::Authored{.name = "picture", .type = UIVariableType::Asset});
    Ref<SceneObject> screen;

    AssetBindTest() {
        // The widths tell the two apart where a texture has no telling name: bread is 1 pixel
        // wide, wine 2.
        WritePicture("assets/icons/Bread.png", 1, {{255, 0, 0, 255}});
        WritePicture("assets/drinks/Wine.png", 2, {{0, 0, 255, 255}, {0, 0, 255, 255}});
    }
    // The pools are reached through Instance() and so are shared between tests. What one test
    // loaded must not be there already for the next, or nothing would be "on its way".
    ~AssetBindTest() override {
        SpritePool::Instance().Forget();
        TexturePool::Instance().Forget();
    }

    template <class Widget, class Bind> std::pair<Widget&, Bind&> Open() {
        StartClient();
        server->Throttle(20000);
        screen = SceneObject::Make("Screen");
        // Inactive while it is put together, so that the caller can still fill in the bind's
        // variable name before the bind wakes. The references returned live no longer than the
        // screen.
        screen->SetActive(false);
        screen->AddComponent<UIVariableTable>()->variables = {variable};
        auto& widget = *screen->AddComponent<Widget>();
        return {widget, *screen->AddComponent<Bind>()};
    }
    // One after the other, each before the one before it can arrive.
    void Show(std::initializer_list<AssetID> assets) {
        for (const AssetID& asset : assets) {
            variable->SetAsset(asset);
            Frames(1);
        }
    }
    // The names are in lower case though the files are Bread.png and Wine.png. The loaded sprite
    // is still called "Bread".
    const AssetID bread = {"icons", "bread"}, wine = {"drinks", "wine"};
};

TEST_F(AssetBindTest, ImagesShowTheLastSpriteThatWasAskedFor) {
    auto [image, bind] = Open<UI::Image, UIVariableBindImage>();
    bind.spriteBind = "picture";
    screen->SetActive(true);
    EXPECT_FALSE(image.GetEnabled()) << "there is nothing to see";
    Show({bread, wine, bread});
    Until([&] { return image.GetSprite(); });
    // Wine was overtaken, but its bundle opens all the same. Waiting for both and then ten more
    // frames gives the late wine its chance to replace the bread.
    Until([&] { return OpenBundles() == 2; });
    Frames(10);
    EXPECT_EQ(image.GetSprite()->name, "Bread");
    EXPECT_TRUE(image.GetEnabled());
    screen->SetActive(false);
    // Copied while inactive, so the copy's bind has not run, yet its image comes from one that
    // shows a sprite. With its variable emptied before it wakes, it must drop that sprite.
    const Ref<SceneObject> copy = Instantiate(screen);
    screen->SetActive(true);
    copy->GetComponent<UIVariableTable>()->FindVariable("picture")->ResetAsset();
    copy->SetActive(true);
    EXPECT_FALSE(copy->GetComponent<UI::Image>()->GetSprite()) << "it was emptied before it has shown anything";
    variable->ResetAsset();
    EXPECT_FALSE(image.GetSprite() || image.GetEnabled());
    // Bundles may stay open for a while after their last use, so 800 frames pass before the count
    // has to be 0.
    Frames(40 * 20);
    EXPECT_EQ(OpenBundles(), 0u);
    EXPECT_EQ(log, "");
}

TEST_F(AssetBindTest, TexturesThatCameTooLateAreGivenBack) {
    auto [image, bind] = Open<UI::RawImage, UIVariableBindRawImage>();
    bind.textureBind = "picture";
    screen->SetActive(true);
    Show({bread, wine, bread});
    Until([&] { return image.GetTexture(); });
    Until([&] { return OpenBundles() == 2; });
    Frames(10);
    EXPECT_EQ(image.GetTexture()->width, 1);
    variable->ResetAsset();
    Frames(40 * 20);
    EXPECT_EQ(OpenBundles(), 0u);
    EXPECT_EQ(log, "");
}

TEST_F(AssetBindTest, ATextureThatIsToGoAtOnceStaysUntilTheNextHasCome) {
    auto [image, bind] = Open<UI::RawImage, UIVariableBindRawImage>();
    bind.textureBind = "picture";
    bind.isRealtimeUnload = true;
    screen->SetActive(true);
    Show({bread});
    Until([&] { return image.GetTexture(); });
    // Weak, so that the test itself does not keep the texture alive.
    const WeakRef<Texture> first = image.GetTexture();
    Show({wine});
    // Ends at a gap as well as at a new texture. The assertion below tells them apart: a gap
    // leaves second empty.
    Until([&] { return !image.GetTexture() || image.GetTexture() != first.Get(); });
    const WeakRef<Texture> second = image.GetTexture();
    ASSERT_TRUE(second);
    Frames(1);
    EXPECT_FALSE(first);
    DestroyNow(screen.Get());
    Frames(2);
    EXPECT_FALSE(second);
}

TEST_F(AssetBindTest, ACopyWithoutAVariableGoesOnShowingItsPicture) {
    Open<UI::RawImage, UIVariableBindRawImage>();
    // The part has no variable table and finds the variable through its parent. Its copy is made
    // without a parent, so no table is in reach, and the image must stay enabled nonetheless.
    const Ref<SceneObject> part = SceneObject::Make("Part", screen->transform);
    const auto* image = part->AddComponent<UI::RawImage>();
    part->AddComponent<UIVariableBindRawImage>()->textureBind = "picture";
    screen->SetActive(true);
    EXPECT_FALSE(image->GetEnabled());
    Show({bread});
    Until([&] { return image->GetEnabled(); });
    EXPECT_TRUE(Instantiate(part)->GetComponent<UI::RawImage>()->GetEnabled());
}

// It would be a white box.
TEST_F(AssetBindTest, WithoutATextureThereIsNoImage) {
    auto [image, bind] = Open<UI::RawImage, UIVariableBindRawImage>();
    bind.textureBind = "picture";
    screen->SetActive(true);
    // An empty ID, and one that names a sprite that does not exist. Bread is shown before each, so
    // that there is something to take away.
    for (const AssetID& nothing : {AssetID(), AssetID("icons", "nosuch")}) {
        Show({bread});
        Until([&] { return image.GetEnabled(); });
        EXPECT_TRUE(image.GetTexture());
        Show({nothing});
        Until([&] { return !image.GetEnabled(); });
        EXPECT_FALSE(image.GetTexture());
    }
    EXPECT_NE(log.find("Load texture icons: nosuch failed."), log.npos) << log;
}

TEST_F(AssetBindTest, ImagesTellWhenTheyShowWhatTheyLoaded) {
    // Static because the callbacks are plain function pointers, which cannot capture a local.
    static int calls;
    calls = 0;
    StartClient();
    auto& image = *SceneObject::Make("Image")->AddComponent<UI::Image>();
    auto& gone = *SceneObject::Make("Gone")->AddComponent<UI::Image>();
    for (UI::Image* one : {&image, &gone})
        Client::ImageExtensions::LoadSprite(
            *one, "drinks", "wine", +[] { ++calls; });
    Client::ImageExtensions::LoadSprite(
        image, "icons", "bread", +[] { ++calls; });
    DestroyNow(gone.sceneObject);
    // Three loads were begun and one may report: wine was overtaken on the first image, and the
    // second image is destroyed before its wine comes.
    Until([&] { return calls == 1 && OpenBundles() == 2; });
    Frames(10);
    EXPECT_EQ(calls, 1) << "not for what was overtaken";
    EXPECT_EQ(image.GetSprite()->name, "Bread");
    DestroyNow(image.sceneObject);
    Frames(40 * 20);
    EXPECT_EQ(OpenBundles(), 0u);
}

} // namespace
