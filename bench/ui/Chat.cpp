/*
 * Writes 500 chat lines with emoji and links, and 500 plain texts of like length, and compares the
 * time until their canvases are updated. Two word lists are filled from one template, then one
 * shared routine sets them on both kinds of text. The rounds alternate between the two, so a slow
 * spell of the machine touches both.
 */
#include "Benchmark.h"
#include "engine/graphics/Squares.h"
#include "engine/object/text/Text.h"
#include "engine/scene/SceneManager.h"
#include "engine/ui/Screens.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/layout/SizeFitters.h"
#include "ui/chat/EmojiText.h"

using namespace Engine;

// 500 lines with an emoji and a link each, against plain texts that have as many letters and size themselves.
BENCHMARK("ui/chat", "ms") {
    Squares::OpenDevice();
    const Ref<Font> font = OpenFont();
    // Makes known the name that the marked lines use as [smile].
    EmojiTextSpace::EmojiText::BuildEmojiLookUp("header\n1\tsmile\t1\t0\t0\t0.25\t0.25\t1");

    std::vector<std::string> marked, plain;
    for (int i = 0; i < 500; ++i) {
        const std::string line = "玩家" + std::to_string(1000 + i) + ": {0}谁要买{1}今天晚上一起去打副本 come along{2}";
        const auto fill = [&](std::string_view emoji, std::string_view begin, std::string_view end) {
            return Replace(Replace(Replace(line, "{0}", emoji), "{1}", begin), "{2}", end);
        };
        marked.push_back(fill("[smile]", "<button><1>[!长剑]</button>", ""));
        // One wide character takes the place of the emoji, and the link keeps its visible letters
        // but loses its tags.
        plain.push_back(fill("大", "[长剑]", ""));
    }

    // The pointer only carries the type T into the lambda; it is null and must not be followed.
    const auto makeAll = [&]<class T>(T*) {
        const Canvas& canvas = *SceneObject::Make("Canvas")->AddComponent<Canvas>();
        std::vector<T*> texts;
        for (int i = 0; i < 500; ++i) {
            texts.push_back(SceneObject::Make("Line", canvas.transform)->AddComponent<T>());
            texts.back()->SetFont(font.Get());
        }
        return texts;
    };
    const auto lines = makeAll(static_cast<EmojiTextSpace::EmojiText*>(nullptr));
    const auto texts = makeAll(static_cast<UI::Text*>(nullptr));
    for (UI::Text* text : texts) {
        text->GetRectTransform()->SetSizeDelta({200, 0}); // as wide as the lines
        text->sceneObject->AddComponent<UI::ContentSizeFitter>()->SetVerticalFit(UI::ContentSizeFitter::FitMode::PreferredSize);
    }
    const auto write = [](const auto& shown, std::vector<std::string>& words) {
        std::ranges::rotate(words, words.begin() + 1); // as the same text again costs nothing
        const double start = Benchmark::MicrosecondsSpent();
        for (size_t i = 0; i < shown.size(); ++i) shown[i]->SetText(words[i]);
        // Inside the timed part, so that work which SetText leaves for the canvas update is
        // counted too.
        UiSystem::UpdateCanvases();
        return (Benchmark::MicrosecondsSpent() - start) / 1000;
    };
    constexpr int rounds = 100;
    double ours = 0, others = 0;
    for (int round = 0; round < rounds; ++round) {
        // Adding a hundredth of each round makes the sum a mean.
        ours += write(lines, marked) / rounds;
        others += write(texts, plain) / rounds;
    }
    benchmark.Report(ours, others);
    SceneManager::UnloadAll();
}
