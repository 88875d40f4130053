#pragma once

#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/Slider.h"
#include "ui/binding/UIVariableBind.h"
#include "ui/loading/RawImageLoaders.h"

// Binds that show a variable's value.

namespace Kestrom {

// Has no effect, but reports if the screen lacks the variable.
class UIVariableBindAttach : public UIVariableBind {
    ENGINE_TYPE(UIVariableBindAttach, UIVariableBind)

public:
    std::string assetBind;

private:
    void OnAssetChanged() {}
    void BindVariables() override { Listen(assetBind, Bind<&UIVariableBindAttach::OnAssetChanged>(*this)); }
};

// Shows a sprite by its asset's name, and how much of it is seen.
class UIVariableBindImage : public UIVariableBind {
    ENGINE_TYPE(UIVariableBindImage, UIVariableBind)

public:
    std::string spriteBind, fillAmountBind;
    bool autoFitNativeSize = false;
    bool autoDisable = true; // no sprite, no image
    Ref<UI::Image> image;

private:
    Ref<UIVariable> spriteVariable, fillAmountVariable;
    AssetID spriteAsset;   // shown, or on its way
    bool hasShown = false; // so the sprite of a copy isn't an authored one, which stays until the variable names another

    void BindVariables() override;
    void OnCreate() override;
    void OnSpriteChanged();
    void OnFillAmountChanged();
    void ChangeSprite(const AssetID& asset);
    void Receive(const AssetID& asset, Sprite* sprite);
    void FollowSprite();
};

// Shows a texture by its asset's name, and no image without one. Loads once a frame at most.
class UIVariableBindRawImage : public UIVariableBind {
    ENGINE_TYPE(UIVariableBindRawImage, UIVariableBind)

public:
    std::string textureBind;
    bool autoFitNativeSize = false, isSync = false;
    bool isRealtimeUnload = false; // the texture is unloaded with its last user, not some time later
    Ref<UI::RawImage> rawImage;

private:
    Ref<UIVariable> textureVariable;
    AssetID textureAsset; // shown, or on its way
    bool isDirty = false;

    void BindVariables() override;
    void OnCreate() override;
    void OnFrame() override;
    void OnTextureChanged() { isDirty = true; }
    void ChangeTexture(const AssetID& asset);
    void Receive(const AssetID& asset, Texture* loaded);
    void Show(Texture* picture);
};

// Shows a picture by its path or web address.
class UIVariableBindRawImageURL : public UIVariableBind {
    ENGINE_TYPE(UIVariableBindRawImageURL, UIVariableBind)

public:
    std::string urlBind;
    Ref<LoadRawImageURL> loadRawImage;

private:
    Ref<UIVariable> urlVariable;

    void BindVariables() override;
    void OnURLChanged();
};

// Sets the chosen option of a dropdown.
class UIVariableBindDrapdown : public UIVariableBind {
    ENGINE_TYPE(UIVariableBindDrapdown, UIVariableBind)

public:
    std::string valueBind;
    Ref<UI::Dropdown> dropdown;

private:
    Ref<UIVariable> valueVariable;

    void BindVariables() override;
    void OnValueChanged();
};

// Sets the value of a slider. New values can take their time; an initial one is there at once.
class UIVariableBindSlider : public UIVariableBind {
    ENGINE_TYPE(UIVariableBindSlider, UIVariableBind)

public:
    // The first two move one way only. They reach a value behind them by way of the slider's other end, as a bar of experience does.
    enum class TweenType { IncreaseOnly = 0, DecreaseOnly = 1, DoubleWay = 2 };

    std::string valueBind;
    float tweenSpeed = 0; // of the slider's units a second; 0: at once
    TweenType tweenType = TweenType::IncreaseOnly;
    Ref<UI::Slider> slider;

private:
    Ref<UIVariable> valueVariable;
    bool isMoving = false;
    float place = 0, shown = 0; // where it is on its way, and what a slider of whole numbers makes of that

    void BindVariables() override;
    void OnFrame() override;
    void MoveTo(float value);
    void OnValueInitialized();
    void OnValueChanged();
};

ENGINE_ENUM(UIVariableBindSlider::TweenType, IncreaseOnly, DecreaseOnly, DoubleWay)

// Puts some values into a text: "{0}/{1}". Without a format it shows the first value alone.
class UIVariableBindText : public UIVariableBind {
    ENGINE_TYPE(UIVariableBindText, UIVariableBind)

public:
    std::vector<std::string> paramBinds;
    Ref<UI::Text> text;

    const std::string& GetFormat() const { return format; }
    void SetFormat(const std::string& value);

private:
    std::string format;
    std::vector<Ref<UIVariable>> paramVariables; // one for each name; null where it is missing

    void BindVariables() override;
    void OnValueChanged();
};

} // namespace Kestrom
