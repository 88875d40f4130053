/*
 * Brings variables' values to the widgets beside the binds. Each BindVariables subscribes first
 * and then shows the present value, either at once or, for raw images, on the next frame. Sprites
 * and textures arrive through callbacks that may come late, so these binds remember which asset
 * they want and ignore the rest. The slider can spread a change over several frames, and the text
 * gathers all its variables anew whenever one of them changes.
 */
#include "ui/binding/ValueBinds.h"

#include "assets/pools/SpritePool.h"
#include "assets/pools/TexturePool.h"
#include "core/host/GameRoot.h"
#include "core/log/LogSystem.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/AfterCopy.h"

namespace Kestrom {

ENGINE_DESCRIBE(UIVariableBindAttach) { type.Field("assetBind", &UIVariableBindAttach::assetBind); }

ENGINE_DESCRIBE(UIVariableBindImage) {
    type.Field("spriteBind", &UIVariableBindImage::spriteBind)
        .Field("fillAmountBind", &UIVariableBindImage::fillAmountBind)
        .Field("autoFitNativeSize", &UIVariableBindImage::autoFitNativeSize)
        .Field("autoDisable", &UIVariableBindImage::autoDisable)
        .Field("image", &UIVariableBindImage::image);
    CopyNotes(&UIVariableBindImage::hasShown);
}

ENGINE_DESCRIBE(UIVariableBindRawImage) {
    type.Field("textureBind", &UIVariableBindRawImage::textureBind)
        .Field("autoFitNativeSize", &UIVariableBindRawImage::autoFitNativeSize)
        .Field("isSync", &UIVariableBindRawImage::isSync)
        .Field("isRealtimeUnload", &UIVariableBindRawImage::isRealtimeUnload)
        .Field("rawImage", &UIVariableBindRawImage::rawImage);
}

ENGINE_DESCRIBE(UIVariableBindRawImageURL) {
    type.Field("urlBind", &UIVariableBindRawImageURL::urlBind).Field("loadRawImage", &UIVariableBindRawImageURL::loadRawImage);
}

ENGINE_DESCRIBE(UIVariableBindDrapdown) {
    type.Field("valueBind", &UIVariableBindDrapdown::valueBind).Field("dropdown", &UIVariableBindDrapdown::dropdown);
}

ENGINE_DESCRIBE(UIVariableBindSlider) {
    type.Field("valueBind", &UIVariableBindSlider::valueBind)
        .Field("tweenSpeed", &UIVariableBindSlider::tweenSpeed)
        .Field("tweenType", &UIVariableBindSlider::tweenType)
        .Field("slider", &UIVariableBindSlider::slider);
}

ENGINE_DESCRIBE(UIVariableBindText) {
    type.Field("format", &UIVariableBindText::format)
        .Field("paramBinds", &UIVariableBindText::paramBinds)
        .Field("text", &UIVariableBindText::text);
}

// Sprites.

void UIVariableBindImage::BindVariables() {
    spriteVariable = Listen(spriteBind, Bind<&UIVariableBindImage::OnSpriteChanged>(*this));
    if (spriteVariable) OnSpriteChanged();
    fillAmountVariable = Listen(fillAmountBind, Bind<&UIVariableBindImage::OnFillAmountChanged>(*this));
    if (fillAmountVariable) OnFillAmountChanged();
}

void UIVariableBindImage::OnCreate() {
    UIVariableBind::OnCreate();
    // Also runs if no variable was found or the table had already started the bind, so an image
    // without a sprite is hidden in these cases too.
    if (WidgetOf(image, *this)) FollowSprite();
}

void UIVariableBindImage::OnSpriteChanged() {
    if (WidgetOf(image, *this)) ChangeSprite(spriteVariable->GetAsset());
}

void UIVariableBindImage::OnFillAmountChanged() {
    if (WidgetOf(image, *this)) image->SetFillAmount(fillAmountVariable->GetFloat());
}

void UIVariableBindImage::FollowSprite() {
    if (autoDisable) image->SetEnabled(image->GetSprite());
}

void UIVariableBindImage::ChangeSprite(const AssetID& asset) {
    // An empty variable on a fresh bind equals the empty spriteAsset, so the authored sprite
    // stays. In a copy hasShown is set, and the same empty variable takes the sprite off.
    if (spriteAsset != asset || (asset.IsEmpty() && hasShown)) {
        // Noted before the load, because Receive compares against it and would drop a sprite that
        // arrived while Load was still running.
        spriteAsset = asset;
        if (!asset.IsEmpty())
            return SpritePool::Instance().Load(asset, [bind = WeakRef<UIVariableBindImage>(this), asset](Sprite* sprite) {
                // The bind may have ended by now, hence the weak reference. The sprite is freed
                // whether or not it was used, but only after the image has had its chance to take
                // it.
                if (bind) bind->Receive(asset, sprite);
                if (sprite) SpritePool::Instance().Free(sprite);
            });
        SpritePool::Instance().SetImageSprite(*image, nullptr);
    }
    FollowSprite();
}

void UIVariableBindImage::Receive(const AssetID& asset, Sprite* sprite) {
    if (!image) return;
    if (!sprite) Debug::LogError("Load sprite " + asset.ToString() + " failed.", sceneObject);
    // If A is asked for and then B, A arrives while spriteAsset is B and is dropped; a failure of
    // A has been logged all the same.
    if (asset != spriteAsset) return; // another one has been asked for meanwhile
    // The comma puts both steps under the condition. After a failed load the image keeps its
    // former sprite, and the lines below go by that one.
    if (sprite) SpritePool::Instance().SetImageSprite(*image, sprite), hasShown = true;
    if (autoFitNativeSize) image->SetNativeSize();
    FollowSprite();
}

// Textures.

void UIVariableBindRawImage::BindVariables() {
    textureVariable = Listen(textureBind, Bind<&UIVariableBindRawImage::OnTextureChanged>(*this));
    // OnFrame reads the variable without a check, so the flag may be set only if there is one.
    // Three changes within a frame lead to one load, of the last asset.
    isDirty = static_cast<bool>(textureVariable);
}

void UIVariableBindRawImage::OnCreate() {
    UIVariableBind::OnCreate();
    if (!WidgetOf(rawImage, *this)) return;
    // Relies on the search for the variable having been made by the call above. In all other cases
    // the image stays hidden until Show has a texture for it.
    const bool isFinal = !textureVariable && rawImage->GetTexture(); // it was copied out of its window
    if (!isFinal) rawImage->SetEnabled(false);
}

void UIVariableBindRawImage::OnFrame() {
    if (std::exchange(isDirty, false) && rawImage) ChangeTexture(textureVariable->GetAsset());
}

void UIVariableBindRawImage::ChangeTexture(const AssetID& asset) {
    // A variable that is empty from the start ends here, and the image stays as OnCreate left it.
    if (textureAsset == asset) return;
    textureAsset = asset;
    if (asset.IsEmpty()) return Show(nullptr);
    const auto receive = [bind = WeakRef<UIVariableBindRawImage>(this), asset](Texture* loaded) {
        // A texture that is no longer wanted skips Receive, so unlike with sprites its failure
        // isn't logged. It is still freed below.
        if (bind && bind->rawImage && bind->textureAsset == asset) bind->Receive(asset, loaded);
        if (loaded) TexturePool::Instance().Free(loaded, bind && bind->isRealtimeUnload);
    };
    TexturePool::Instance().Load(asset, receive, isSync);
}

void UIVariableBindRawImage::Receive(const AssetID& asset, Texture* loaded) {
    const auto* root = Client::GameRoot::Instance();
    // A failed load isn't reported while the root has no Lua state, but the image is hidden
    // nonetheless.
    const bool isRestarting = root && !root->GetLuaState(); // which ends all loads
    if (!loaded && !isRestarting) Debug::LogError("Load texture " + asset.ToString() + " failed.", sceneObject);
    Show(loaded);
}

// Without a picture the image would be a white box.
void UIVariableBindRawImage::Show(Texture* picture) {
    rawImage->SetTexture(picture);
    rawImage->SetEnabled(picture);
    if (picture && autoFitNativeSize) rawImage->SetNativeSize();
}

void UIVariableBindRawImageURL::BindVariables() {
    urlVariable = Listen(urlBind, Bind<&UIVariableBindRawImageURL::OnURLChanged>(*this));
    if (urlVariable) OnURLChanged();
}

void UIVariableBindRawImageURL::OnURLChanged() {
    // A null string is passed on as an empty address.
    if (WidgetOf(loadRawImage, *this)) loadRawImage->SetURL(urlVariable->GetString().value_or(""));
}

// Controls.

void UIVariableBindDrapdown::BindVariables() {
    valueVariable = Listen(valueBind, Bind<&UIVariableBindDrapdown::OnValueChanged>(*this));
    if (valueVariable) OnValueChanged();
}

void UIVariableBindDrapdown::OnValueChanged() {
    // GetInteger cuts the value to 32 bits: 4294967297 would choose option 1.
    if (WidgetOf(dropdown, *this)) dropdown->SetValue(valueVariable->GetInteger());
}

void UIVariableBindSlider::BindVariables() {
    valueVariable =
        Listen(valueBind, Bind<&UIVariableBindSlider::OnValueChanged>(*this), Bind<&UIVariableBindSlider::OnValueInitialized>(*this));
    if (valueVariable) OnValueInitialized();
}

void UIVariableBindSlider::OnValueInitialized() {
    // An initial value also ends a movement that is under way, or the next frame would carry it
    // on.
    isMoving = false;
    if (WidgetOf(slider, *this)) MoveTo(valueVariable->GetFloat());
}

void UIVariableBindSlider::OnValueChanged() {
    // Only the flag is set, as OnFrame reads the variable anew each frame. A second change during
    // the movement thus redirects it.
    if (tweenSpeed > 0)
        isMoving = true;
    else
        OnValueInitialized();
}

void UIVariableBindSlider::MoveTo(float value) {
    place = value;
    slider->SetValue(value);
    if (slider) shown = slider->GetValue(); // its listeners may have ended it
}

void UIVariableBindSlider::OnFrame() {
    if (!isMoving || tweenSpeed <= 0 || !WidgetOf(slider, *this)) return;
    const float lowest = slider->GetMinValue(), highest = slider->GetMaxValue();
    // On a slider of whole numbers at 3 with a step of 0.2, place becomes 3.2 while the slider
    // still says 3. Going on from 3.2 lets the steps add up, where going on from 3 would never get
    // anywhere. If something else has moved the slider, its value differs from shown and counts
    // instead.
    const float value = slider->GetValue() == shown ? place : slider->GetValue();
    // A variable of 12 on a slider from 0 to 10 aims at 10, since 12 could never be reached.
    const float target = std::clamp(valueVariable->GetFloat(), lowest, highest), step = tweenSpeed * Time::GetDeltaTime();
    // Take IncreaseOnly from 0 to 1, at 0.8 with target 0.3 and a step of 0.25. The target is
    // behind, and 1.05 passes the end, so the slider starts again at 0. It then goes to 0.25 and,
    // as the rest is smaller than a step, to exactly 0.3. DoubleWay is never behind.
    const bool isBehind = tweenType == TweenType::IncreaseOnly ? target < value : tweenType == TweenType::DecreaseOnly && target > value;
    // A target closely behind must not count as reached, or the slider would jump back to it
    // instead of going round.
    if (Maths::Approximately(value, target) || (!isBehind && step > std::abs(target - value))) {
        isMoving = false;
        MoveTo(target);
    } else if (!isBehind)
        MoveTo(value + std::copysign(step, target - value));
    else if (tweenType == TweenType::IncreaseOnly)
        MoveTo(value + step < highest ? value + step : lowest);
    else
        MoveTo(value - step > lowest ? value - step : highest);
}

// Texts.

void UIVariableBindText::BindVariables() {
    // Missing variables keep their place as null, so {1} still means the second name: with
    // "{0}/{1}", a first value of 3 and no second one, the text is "3/".
    for (const std::string& name : paramBinds) paramVariables.push_back(Listen(name, Bind<&UIVariableBindText::OnValueChanged>(*this)));
    OnValueChanged();
}

void UIVariableBindText::SetFormat(const std::string& value) {
    // Before binding there are no variables yet, so a format set that early is just kept for
    // later.
    if (format == value) return;
    format = value;
    OnValueChanged();
}

// Lets `Format` write the value of a variable. A missing one is written as an empty text.
struct VariableText {
    Ref<UIVariable> variable;
    std::string ToString(std::string_view format) const { return variable ? variable->ToText(format) : ""; }
};

void UIVariableBindText::OnValueChanged() {
    if (paramVariables.empty() || !WidgetOf(text, *this)) return;
    if (format.empty()) {
        const Ref<UIVariable>& first = paramVariables[0];
        // Without a format, a missing variable or a null string leaves the text that the widget
        // already has.
        if (first && first->HasValue()) text->SetText(first->ToText());
        return;
    }
    std::vector<VariableText> values;
    for (const Ref<UIVariable>& variable : paramVariables) values.push_back({variable});
    // Made only when values is complete, because a growing vector moves its elements.
    std::vector<FormatArgument> arguments(values.begin(), values.end());
    // A format that can't be applied is logged here, so the error doesn't reach whoever set the
    // variable. The widget keeps its old text, as SetText isn't reached.
    try {
        text->SetText(FormatList(format, arguments));
    } catch (const std::exception& error) {
        LogSystem::GetLogger("UIVariableBindText").Log(LogSeverity::Error, this, error);
    }
}

} // namespace Kestrom
