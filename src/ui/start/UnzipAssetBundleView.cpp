/*
 * Builds a full-screen picture with one line of text under the object "UILayer" and rewrites that
 * line as the work proceeds. The constructor makes all parts, so SetProgress only has to format a
 * number. Picture and font are read straight from the packaged folder; if one is missing, an error
 * is logged and the view goes on without it.
 */
#include "ui/start/UnzipAssetBundleView.h"

#include "engine/data/PackagedFiles.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/ui/canvas/RectTransform.h"
#include "ui/loading/RawImageLoaders.h"

#include <cmath>

namespace Client {

namespace {

// Anchors are fractions of the parent, and the size is added to the span between them: 0 to 1 with
// no size fills the parent, while equal anchors leave a box of just that size, such as 700 by 100.
Ref<SceneObject> AddPart(const char* name, Transform& parent, const Vector2& anchorMin, const Vector2& anchorMax, const Vector2& size) {
    const Ref<SceneObject> part = SceneObject::Make(name);
    part->layer = parent.sceneObject->layer; // which its camera sees
    auto& place = *part->AddComponent<RectTransform>();
    place.SetParent(&parent, false);
    place.SetAnchorMin(anchorMin);
    place.SetAnchorMax(anchorMax);
    place.SetSizeDelta(size);
    return part;
}

} // namespace

UnzipAssetBundleView::UnzipAssetBundleView() {
    const Ref<SceneObject> layer = SceneObject::Find("UILayer");
    if (!layer) return;
    view = AddPart("UnzaipAssetView", *layer->transform, Vector2::zero, Vector2::one, {});

    const std::string picture = PackagedFiles::folder / "AgentAssets/loading_bg.png";
    const Ref<SceneObject> background = AddPart("background", *view->transform, Vector2::zero, Vector2::one, {});
    background->AddComponent<UI::RawImage>();
    background->AddComponent<Kestrom::LoadRawImageURL>()->SetURL(picture);
    if (!background->GetComponent<UI::RawImage>()->GetTexture()) Debug::LogError("unzip bg not found:" + picture);

    progressTxt = AddPart("ProgressTxt", *view->transform, {0.5f, 0.05f}, {0.5f, 0.05f}, {700, 100})->AddComponent<UI::Text>();
    progressTxt->SetFontSize(24);
    progressTxt->SetAlignment(TextAnchor::MiddleCenter);
    const std::string file = PackagedFiles::folder / "AgentAssets/zipttf";
    font = AssetBundle::LoadFromFile(file);
    if (const Ref<Font> letters = font ? font->LoadAsset<Font>("SIMHEI") : nullptr)
        progressTxt->SetFont(letters.Get());
    else
        Debug::LogError("unzip font not found :" + file);
}

UnzipAssetBundleView::~UnzipAssetBundleView() {
    Destroy(view.Get());
    if (font) font->Unload(false);
}

// Expects maxNum above zero. 1 of 3 gives 33.3 and shows 33; halves go to the even number by
// default, so 1 of 8, which is 12.5, shows 12.
void UnzipAssetBundleView::SetProgress(size_t curNum, size_t maxNum) const {
    const float part = static_cast<float>(curNum) / static_cast<float>(maxNum);
    if (progressTxt) progressTxt->SetText(Format("首次解压资源，请稍等【{0}%】（不消耗流量）", std::nearbyint(part * 100)));
}

} // namespace Client
