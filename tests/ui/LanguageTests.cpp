/*
 * Loads translation catalogs and fonts out of asset bundles through a client, and checks what
 * lookups, listeners and text components show while the language changes. The fixture writes the
 * source assets before a test starts its client. Tests then set `I18N::Catalog` and switch with
 * `Choose`, which waits until the change has been counted. Bundle counts are read after several
 * hundred frames, as a bundle is closed some time after its last use. The language state and the
 * font pool are global, so the fixture forgets both at the end.
 */
#include "assets/AssetsTest.h"
#include "assets/pools/FontPool.h"
#include "ui/binding/ValueBinds.h"
#include "ui/text/TextI18N.h"

using namespace Kestrom;

namespace {

// The plural rule gives index 0 for the number 1 and index 1 for any other, so 5 picks "{0}
// geese!".
constexpr const char* english = R"(msgid ""
msgstr "Content-Type: text/plain; charset=UTF-8\nPlural-Forms: nplurals=2; plural=n != 1;\n"

msgid "hello"
msgstr "Hello!"

msgid "{0} goose"
msgid_plural "{0} geese"
msgstr[0] "One goose"
msgstr[1] "{0} geese!"
)";
// One plural form serves every number here, so the rule is the constant 0.
constexpr const char* chinese = R"(msgid ""
msgstr "Content-Type: text/plain; charset=UTF-8\nPlural-Forms: nplurals=1; plural=0;\n"

msgid "hello"
msgstr "你好"

msgid "{0} goose"
msgid_plural "{0} geese"
msgstr[0] "{0}只鹅"
)";

template <class Table> Ref<Table> TableOf(std::vector<LanguageTable::Entry> entries) {
    const Ref<Table> table = New<Table>();
    table->entries = std::move(entries);
    return table;
}

struct LanguageTest : AssetsTest {
    LanguageTest() {
        Write("assets/text/en.po", english);
        Write("assets/text/zh.po", chinese);
        Write("assets/text/broken.bytes", "no catalog");
        // Both fonts name the same typeface file, so a test has to tell them apart by asset name.
        for (const char* font : {"assets/latin/Latin.font", "assets/han/Han.font"}) Write(font, "truetype/wqy/wqy-microhei.ttc\n");
    }
    ~LanguageTest() override {
        I18N::Forget();
        FontPool::Instance().Forget();
    }

    static std::string TakeLog() { return std::exchange(log, ""); }
    static void Choose(SystemLanguage language) {
        // The count is read before the language is set, or a change that is counted within the
        // call would be waited for in vain. A failed load is counted too, otherwise the broken
        // catalog would hang this loop.
        const int before = I18N::GetChangeCount();
        I18N::SetLanguage(language);
        Until([&] { return I18N::GetChangeCount() > before; });
    }
    const Ref<I18NCatalog> catalogs = TableOf<I18NCatalog>({{SystemLanguage::English, {"text", "en"}},
                                                            {SystemLanguage::ChineseSimplified, {"text", "zh"}},
                                                            {SystemLanguage::ChineseTraditional, {"text", "broken"}},
                                                            {SystemLanguage::Unknown, {}}});
};

TEST_F(LanguageTest, TheLanguageThatWasChosenLastCounts) {
    StartClient();
    const std::vector<std::pair<SystemLanguage, const char*>> mistakes = {
        {SystemLanguage::English, "Can not find i18n catalog."},
        {SystemLanguage{7}, "Can not find the language 7 in catalog table."},
        {SystemLanguage::ChineseTraditional, "Load catalog table text: broken failed."}};
    // The first pass runs without a catalog table, since the table is set at the end of the body;
    // the order of the mistakes therefore matters. Without a translation the singular key is
    // formatted, even for 5.
    for (const auto& [language, message] : mistakes) {
        Choose(language);
        EXPECT_NE(TakeLog().find(message), std::string::npos) << message;
        EXPECT_EQ(I18N::GetPluralString("{0} goose", "{0} geese", 5, 5), "5 goose");
        I18N::Catalog = catalogs;
    }

    std::string heard;
    // This listener throws and is registered first, so the second one proves that a failure does
    // not stop the others.
    const auto loud = I18N::ListenLanguageChanged([] { throw std::runtime_error("I am deaf"); });
    const auto listener = I18N::ListenLanguageChanged([&] { heard += I18N::GetString("hello") + ";"; });
    // English is overtaken before it has arrived, so listeners hear of Chinese alone.
    I18N::SetLanguage(SystemLanguage::English);
    Choose(SystemLanguage::ChineseSimplified);
    Frames(20);
    EXPECT_EQ(heard, "你好;");
    EXPECT_EQ(I18N::GetPluralString("{0} goose", "{0} geese", 5, 5), "5只鹅");
    Choose(SystemLanguage::English);
    EXPECT_EQ(I18N::GetPluralString("{0} goose", "{0} geese", 1, 1), "One goose");
    Choose(SystemLanguage::Unknown);
    EXPECT_EQ(heard, "你好;Hello!;hello;");
    EXPECT_NE(TakeLog().find("I am deaf"), std::string::npos);
    loud.Remove();
    listener.Remove();

    I18N::Forget();
    I18N::Catalog = catalogs;
    Choose(SystemLanguage::English);
    EXPECT_EQ(I18N::GetString("hello"), "Hello!") << "after a restart";
    Frames(40 * 20);
    EXPECT_EQ(OpenBundles(), 0u);
}

TEST_F(LanguageTest, ANewCatalogLeavesTheOldVersionOfItsBundleToThoseWhoUseIt) {
    StartClient();
    const auto old = Wait(AssetManager::LoadObject({"text", "zh"}));
    Write("assets/text/en.po", std::string(english) + "\nmsgid \"new\"\nmsgstr \"New!\"\n");
    UpdateServer();
    ASSERT_EQ(Wait(AssetManager::LoadRemoteManifest("AssetBundle"))->error, "");
    I18N::Catalog = catalogs;
    Choose(SystemLanguage::English);
    EXPECT_EQ(I18N::GetString("new"), "New!");
    // `old` keeps the former version open while the new one has just been read. Only the new one
    // closes afterwards.
    EXPECT_EQ(OpenBundles(), 2u);
    Until([] { return OpenBundles() == 1; });
    EXPECT_TRUE(old->GetObject());
}

TEST_F(LanguageTest, TextsAreRightWheneverTheyAreSeen) {
    StartClient();
    I18N::Catalog = catalogs;
    const Ref<I18NFont> fonts =
        TableOf<I18NFont>({{SystemLanguage::English, {"latin", "latin"}}, {SystemLanguage::ChineseSimplified, {"han", "han"}}});
    const auto make = [&](const char* name) {
        const Ref<SceneObject> object = SceneObject::Make(name);
        // Inactive until its fields are set, so the component wakes with its keys, number and font
        // table in place.
        object->SetActive(false);
        auto& text = *object->AddComponent<TextI18N>();
        text.text = "{0} goose";
        text.pluralText = "{0} geese";
        text.Number = 3;
        text.font = fonts;
        object->SetActive(true);
        return object->GetComponent<UI::Text>();
    };
    const Ref<UI::Text> open = make("open"), hidden = make("hidden");
    Choose(SystemLanguage::English);
    Until([&] { return hidden->GetText() == "{0} geese!"; });
    hidden->sceneObject->SetActive(false);
    // The last pass, 49, is odd and chooses English, so the Chinese that follows is a real change.
    for (int i = 0; i < 50; ++i) Choose(i % 2 ? SystemLanguage::English : SystemLanguage::ChineseSimplified);
    Choose(SystemLanguage::ChineseSimplified);
    Until([&] { return open->GetFont() && open->GetFont()->name == "Han"; });
    EXPECT_EQ(open->GetText(), "{0}只鹅");
    EXPECT_EQ(hidden->GetText(), "{0} geese!");
    hidden->sceneObject->SetActive(true);
    Until([&] { return hidden->GetText() == "{0}只鹅"; });
    EXPECT_EQ(hidden->GetFont(), open->GetFont());
    Frames(40 * 20);
    EXPECT_EQ(OpenBundles(), 1u) << "the font in use";

    // The font table has no entry for this language and the catalog entry is empty. The open text
    // falls back to the built-in font but keeps its words, while a new one shows its key.
    Choose(SystemLanguage::Unknown);
    EXPECT_EQ(open->GetFont(), Font::BuiltIn());
    EXPECT_EQ(open->GetText(), "{0}只鹅");
    EXPECT_EQ(make("late")->GetText(), "{0} goose") << "a screen that opens only now";
    EXPECT_NE(TakeLog().find("The text open can not find font for language: Unknown"), std::string::npos);
    Frames(40 * 20);
    EXPECT_EQ(OpenBundles(), 0u);
}

} // namespace
