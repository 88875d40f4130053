/*
 * Times frames of canvases that stay still, move, change their vertices or hold deep stacks, and
 * sets up the small screen and the font that other benchmarks can use as well. OpenScreen decides
 * what a frame does; a benchmark then fills canvases and calls Frame::Run or, for texts, times
 * UpdateCanvases alone. Each unloads the scene at its end, so that its canvases do not burden the
 * next.
 */
#include "engine/ui/Screens.h"
#include "Benchmark.h"
#include "engine/data/Files.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Squares.h"
#include "engine/graphics/device/Device.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneManager.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/text/Text.h"

using namespace Engine;

// Clear comes before the steps are added, so that frames hold these and none from before. The
// canvases are updated in a phase of their own, apart from the one that draws the overlays.
void OpenScreen() {
    Squares::OpenDevice();
    Screen::SetResolution(64, 64);
    Device::Present(); // which takes the new size for the next frame
    Frame::Clear();
    Frame::At(Phase::AfterLate, "canvases", &UiSystem::UpdateCanvases);
    Graphics::AddFrameSteps();
    Frame::At(Phase::Render, "overlays", &UiSystem::DrawOverlays);
}

Ref<Font> OpenFont() {
    // The font has to be installed at this path.
    const std::string file = Files::Read("/usr/share/fonts/truetype/wqy/wqy-microhei.ttc");
    const Ref<Font> font = New<Font>();
    font->SetBytes(std::as_bytes(std::span(file)));
    return font;
}

// Odd frames push to the right and even ones back, so that two successive numbers leave the image
// where it was, though each brings a change. The graphic must sit on a RectTransform, as the cast
// does not check it.
static void Nudge(const UI::Graphic& graphic, size_t frame) {
    auto& rectangle = static_cast<RectTransform&>(*graphic.transform);
    rectangle.SetAnchoredPosition(rectangle.GetAnchoredPosition() + Vector2(frame % 2 ? 0.1f : -0.1f, 0));
}

// Screens full of small images, each with another texture than its neighbours, against drawing one after the other.
static void CompareScreen(Benchmark& benchmark, void (*change)(UI::RawImage& image, size_t frame)) {
    OpenScreen();
    const Canvas& canvas = *SceneObject::Make("Canvas")->AddComponent<Canvas>();
    const std::vector<Ref<Material>> materials = Squares::MakeMaterials();
    std::vector<UI::RawImage*> images;
    for (size_t i = 0; i < Squares::drawCount; ++i) {
        UI::RawImage& image = *images.emplace_back(SceneObject::Make("Image", canvas.transform)->AddComponent<UI::RawImage>());
        // One material for all images, so that neighbours differ in their texture alone.
        image.SetMaterial(materials[0].Get());
        image.SetTexture(materials[Squares::MixedMaterialOf(i)]->GetMainTexture());
        image.GetComponent<RectTransform>()->SetSizeDelta({0.5f, 0.5f});
        const Vector3 position = Squares::MatrixOf(i).GetPosition() * 32;
        image.GetComponent<RectTransform>()->SetAnchoredPosition({position.x, position.y});
    }
    PlainSquares plain;
    size_t frame = 0;
    const auto ours = [&] {
        ++frame;
        if (change)
            for (UI::RawImage* image : images) change(*image, frame);
        Frame::Run();
    };
    benchmark.Compare(ours, [&] { plain.Draw(&Squares::MixedMaterialOf); });
    SceneManager::UnloadAll();
}

BENCHMARK("ui/still", "ms") { CompareScreen(benchmark, nullptr); }

BENCHMARK("ui/moving", "ms") {
    CompareScreen(benchmark, [](UI::RawImage& image, size_t frame) { Nudge(image, frame); });
}

BENCHMARK("ui/rebuilt", "ms") {
    // The width alternates between a half and 1, so that successive frames set different values.
    CompareScreen(benchmark, [](UI::RawImage& image, size_t frame) { image.SetUvRect({0, 0, frame % 2 ? 0.5f : 1, 1}); });
}

// 4,000 panels above each other with another picture in their midst, against four canvases with a quarter of them.
BENCHMARK("ui/stacked", "ms") {
    OpenScreen();
    const std::vector<Ref<Material>> materials = Squares::MakeMaterials();
    const auto stack = [&](int count) {
        const Canvas& canvas = *SceneObject::Make("Canvas")->AddComponent<Canvas>();
        UI::RawImage* image = nullptr;
        for (int i = 0; i < count; ++i) {
            image = SceneObject::Make("Panel", canvas.transform)->AddComponent<UI::RawImage>();
            image->SetMaterial(materials[0].Get());
            // The comparison serves as index 0 or 1: of 4,000 panels the one numbered 2000 gets
            // the second texture, the others the first.
            image->SetTexture(materials[i == count / 2]->GetMainTexture());
            image->GetComponent<RectTransform>()->SetSizeDelta({2, 2});
        }
        return image;
    };
    const UI::RawImage* whole = stack(4000);
    // All five canvases are in the scene for both sides, so each frame has 8,000 panels. The sides
    // differ in what is nudged: one panel in a canvas of 4,000, or one in each of four canvases of
    // 1,000.
    const UI::RawImage* parts[] = {stack(1000), stack(1000), stack(1000), stack(1000)};
    size_t frame = 0;
    const auto ours = [&] {
        Nudge(*whole, ++frame);
        Frame::Run();
    };
    benchmark.Compare(ours, [&] {
        ++frame;
        for (const UI::RawImage* part : parts) Nudge(*part, frame);
        Frame::Run();
    });
    SceneManager::UnloadAll();
}

// One text of 10,000 buttons changes, against a canvas with that button alone.
BENCHMARK("ui/one text", "ms") {
    OpenScreen();
    const Ref<Font> font = OpenFont();
    const Ref<Material> material = Squares::MakeMaterials()[0];
    const auto makeButtons = [&](int count) {
        const Canvas& canvas = *SceneObject::Make("Canvas")->AddComponent<Canvas>();
        std::vector<UI::Text*> texts;
        for (int i = 0; i < count; ++i) {
            auto& button = *SceneObject::Make("Button", canvas.transform)->AddComponent<UI::Image>();
            button.SetMaterial(material.Get());
            button.GetRectTransform()->SetSizeDelta({60, 20});
            // Rows of 100 with a gap of 1 between buttons of 60 by 20: button 205 lands at 5 * 61
            // = 305 and 2 * 21 = 42.
            button.GetRectTransform()->SetAnchoredPosition({static_cast<float>(i % 100 * 61), static_cast<float>(i / 100 * 21)});
            texts.push_back(SceneObject::Make("Text", button.transform)->AddComponent<UI::Text>());
            texts.back()->SetMaterial(material.Get());
            texts.back()->SetFont(font.Get());
            texts.back()->SetText("Button " + std::to_string(i));
        }
        // The first frame with the new canvas runs here, so that measure times just the later
        // changes.
        Frame::Run();
        return texts;
    };
    const auto measure = [](const std::vector<UI::Text*>& texts) {
        constexpr int rounds = 100;
        double spent = 0;
        for (size_t i = 0; i < rounds; ++i) {
            // 7919 and 10,000 have no common factor, so 100 rounds reach 100 different buttons:
            // 7919, 5838, 3757 and on. With one button the remainder is 0. The cubes give another
            // text in each round.
            texts[(i + 1) * 7919 % texts.size()]->SetText(std::to_string(i * i * i));
            const double start = Benchmark::MicrosecondsSpent();
            UiSystem::UpdateCanvases();
            spent += Benchmark::MicrosecondsSpent() - start;
        }
        // Has to happen before the next call of measure, or the 10,000 buttons would be there
        // beside the single one.
        SceneManager::UnloadAll();
        return spent / 1000 / rounds;
    };
    const double ours = measure(makeButtons(10000));
    benchmark.Report(ours, measure(makeButtons(1)));
}

// Frames in which an object comes and goes among 300 canvases in the world, against such in which nothing happens.
BENCHMARK("ui/plates", "ms") {
    OpenScreen();
    const std::vector<Ref<Material>> materials = Squares::MakeMaterials();
    for (int i = 0; i < 300; ++i) {
        Canvas& plate = *SceneObject::Make("Plate")->AddComponent<Canvas>();
        plate.renderMode = RenderMode::WorldSpace;
        SceneObject::Make("Name", plate.transform)->AddComponent<UI::RawImage>()->SetMaterial(materials[0].Get());
    }
    benchmark.Compare(
        [] {
            // An empty object without a canvas, which exists during the frame and is destroyed
            // after it.
            const Ref<SceneObject> passing = SceneObject::Make("Passing");
            Frame::Run();
            DestroyNow(passing.Get());
        },
        [] { Frame::Run(); });
    SceneManager::UnloadAll();
}
