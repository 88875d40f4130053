#pragma once

#include "engine/content/AssetBundle.h"
#include "engine/ui/text/Text.h"

namespace Client {

// Shows over the whole screen how much of the first start's work is done. Needs no bundle from the cache.
class UnzipAssetBundleView {
public:
    UnzipAssetBundleView(); // nothing is seen without an object "UILayer"
    ~UnzipAssetBundleView();
    UnzipAssetBundleView(const UnzipAssetBundleView&) = delete;

    void SetProgress(size_t curNum, size_t maxNum) const;

private:
    Ref<SceneObject> view;
    Ref<UI::Text> progressTxt;
    Ref<AssetBundle> font;
};

} // namespace Client
