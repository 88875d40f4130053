/*
 * Switches 500 translated texts between two languages and times it against setting 500 strings by
 * hand. The catalogs are written first as files of the player, and the entries then point to them
 * by the index of the language. Each round shows one canvas and hides the other, and the plain
 * side runs as many frames as the switch needed.
 */
#include "Benchmark.h"
#include "assets/Player.h"
#include "engine/data/FileWriter.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "engine/ui/Screens.h"
#include "engine/ui/canvas/Canvas.h"
#include "ui/text/TextI18N.h"

#include <algorithm>
#include <array>

using namespace Kestrom;

// A change of the language with 500 texts on the screen, from the choice until they are drawn, against setting 500 strings.
BENCHMARK("ui/language", "us") {
    constexpr int count = 500;
    constexpr std::array languages = {SystemLanguage::English, SystemLanguage::ChineseSimplified};
    const auto textOf = [](size_t language, int i) {
        // Index 0 gives the English text. 1000 + i has four digits for each i, so the texts of one
        // language are equally long.
        return (language ? "今天晚上一起去打副本，第" : "Come along to the mill tonight, ") + std::to_string(1000 + i);
    };
    OpenScreen();
    const Player client([&](const std::filesystem::path& assets) {
        for (size_t language = 0; language < 2; ++language) {
            // The entry with an empty msgid is the header of a PO file; its charset tells how to
            // read the Chinese text.
            std::string catalog = "msgid \"\"\nmsgstr \"Content-Type: text/plain; charset=UTF-8\\n\"\n";
            // The key is the bare number, which must match the one given to the TextI18N
            // components below.
            for (int i = 0; i < count; ++i) catalog += "\nmsgid \"" + std::to_string(i) + "\"\nmsgstr \"" + textOf(language, i) + "\"\n";
            FileWriter::Write(assets / "text" / (std::to_string(language) + ".po"), catalog);
        }
    });
    I18N::Catalog = ScriptableObject::CreateInstance<I18NCatalog>();
    for (size_t language = 0; language < 2; ++language)
        I18N::Catalog->entries.push_back({languages[language], {"text", std::to_string(language)}});

    const Ref<Font> font = OpenFont();
    const auto makeAll = [&] {
        std::vector<UI::Text*> texts;
        const Canvas& canvas = *SceneObject::Make("Canvas")->AddComponent<Canvas>();
        for (int i = 0; i < count; ++i) {
            texts.push_back(SceneObject::Make("Text", canvas.transform)->AddComponent<UI::Text>());
            texts.back()->SetFont(font.Get());
        }
        return texts;
    };
    const std::vector<UI::Text*> ours = makeAll(), plain = makeAll();
    for (int i = 0; i < count; ++i) ours[i]->sceneObject->AddComponent<TextI18N>()->text = std::to_string(i);

    const auto measure = [](const std::vector<UI::Text*>& shown, const std::vector<UI::Text*>& hidden, const auto& change) {
        // The parent of any text is its canvas, so the first one is enough to hide or show all
        // 500.
        hidden[0]->transform->GetParent()->sceneObject->SetActive(false);
        shown[0]->transform->GetParent()->sceneObject->SetActive(true);
        // Lets the change of canvases settle before the clock starts.
        for (int i = 0; i < 3; ++i) Frame::Run();
        const double start = Benchmark::MicrosecondsSpent();
        change();
        return Benchmark::MicrosecondsSpent() - start;
    };
    std::vector<double> ourTimes, plainTimes;
    for (size_t round = 0; round < 21; ++round) {
        const size_t language = round % 2;
        int frames = 0;
        ourTimes.push_back(measure(ours, plain, [&] {
            // Read before the language is set, as a count taken later could already include the
            // change and the loop would wait for another.
            const int before = I18N::GetChangeCount();
            for (I18N::SetLanguage(languages[language]); I18N::GetChangeCount() == before; ++frames) Frame::Run();
        }));
        // Text 7 is a sample: a switch that ended without the new words would make the time
        // meaningless.
        if (ours[7]->GetText() != textOf(language, 7)) std::abort();
        plainTimes.push_back(measure(plain, ours, [&] {
            for (int i = 0; i < count; ++i) plain[i]->SetText(textOf(language, i));
            // Both sides pay for the same number of frames, so the difference is the change
            // itself.
            for (int i = 0; i < frames; ++i) Frame::Run();
        }));
    }
    std::ranges::sort(ourTimes);
    std::ranges::sort(plainTimes);
    // The median of 21 sorted rounds, which a few slow ones don't move.
    benchmark.Report(ourTimes[10], plainTimes[10]);
    I18N::Forget();
}
