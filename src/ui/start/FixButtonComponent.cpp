/*
 * Shows a repair button, asks in a message box and, on consent, deletes downloaded data. The
 * scripts get the first chance to clear; if they throw or return false, the code here unloads the
 * bundles, deletes the folders and starts the game over. Standard exceptions on the way are logged
 * and don't reach the click.
 */
#include "ui/start/FixButtonComponent.h"

#include "core/host/GameRoot.h"
#include "core/host/scripts/GameVersion.h"
#include "engine/content/AssetBundle.h"
#include "engine/data/Files.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/canvas/RectTransform.h"

namespace Client {

ENGINE_DESCRIBE(FixButtonComponent) {
    type.Field("button", &FixButtonComponent::button).Field("messageBoxTemplate", &FixButtonComponent::messageBoxTemplate);
}

namespace {

bool DoScriptsClear() {
    try {
        // Without a game root this is false as well, and `DoFix` goes on by itself.
        return GameRoot::Instance() && GameRoot::Instance()->LuaClearCache();
    } catch (const std::exception& error) {
        Debug::LogError(Format("[FixButton]GameClearCacheRestart, {0}", error.what()));
        return false; // they are what is broken
    }
}

// Each step is made, whatever became of those before it.
template <class F> void Attempt(F step) {
    try {
        step();
    } catch (const std::exception& error) {
        Debug::LogError(Format("[FixButton] DoFix Fail! {0}", error.what()));
    }
}

void Delete(const std::string& path) {
    Attempt([&] { Files::DeleteFolder(path); });
}

void DoFix() {
    // This folder goes in either case, before the scripts are asked.
    Delete(GameVersion::DevelopersPath());
    if (DoScriptsClear()) return;
    // Comes before the deletions, as loaded bundles may keep their files open. With true, assets
    // loaded from them go too, so the game can't simply continue afterwards.
    AssetBundle::UnloadAllAssetBundles(true);
    const std::string data = Application::GetPersistentDataPath(); // where "BundleCache" may also have a scrambled name
    // Each `Delete` catches its own exception, so one folder that fails doesn't keep the next.
    // "AssetCache" also holds the marker of the unpacked archives, which makes the next start
    // unpack them again.
    for (const std::string& folder : {ScriptManifest::CacheFolder(), data + "/BundleCache", data + "/AssetCache"}) Delete(folder);
    if (GameRoot::Instance()) GameRoot::Instance()->StartOver();
}

} // namespace

void FixButtonComponent::OnCreate() {
    instance = this;
    if (!button)
        if (const Transform* child = transform->Find("FixButton")) button = child->GetComponent<UI::Button>();
    if (!button) return;
    button->onClick.AddListener(Bind<&FixButtonComponent::Ask>(*this));
    Show();
}

void FixButtonComponent::OnDestroy() {
    // A button created later may have taken over `instance`, which must then stay.
    if (instance == this) instance = nullptr;
    // The box survives scene loads, so it wouldn't go with the button's scene.
    Engine::Destroy(messageBox.Get());
}

void FixButtonComponent::Show() const {
    if (button) button->sceneObject->SetActive(true);
}

void FixButtonComponent::Hide() const {
    if (button) button->sceneObject->SetActive(false);
}

void FixButtonComponent::SetOffset(float x, float y) const {
    // Does nothing without a button or if its transform isn't a RectTransform.
    if (auto* place = button ? Cast<RectTransform>(button->transform) : nullptr) place->SetAnchoredPosition({x, y});
}

void FixButtonComponent::Destroy() const { Engine::Destroy(sceneObject); }

void FixButtonComponent::Ask() {
    // Later clicks reuse the box, so the listeners are added once. Added at each click, they would
    // run the repair several times for one OK. If a button isn't found, that is logged and the box
    // still opens.
    if (!messageBox) {
        messageBox = Instantiate(messageBoxTemplate);
        SurviveSceneLoads(*messageBox);
        const auto listen = [&](const char* path, const auto& listener) {
            const Transform* child = messageBox->transform->Find(path);
            auto* found = child ? child->GetComponent<UI::Button>() : nullptr;
            if (found)
                found->onClick.AddListener(listener);
            else
                Debug::LogError(Format("[FixButton]messageBoxTemplate has no button {0}", path), this);
        };
        listen("Content/ButtonOK", Bind<&FixButtonComponent::ClickOk>(*this));
        listen("Content/BtnCancel", Bind<&FixButtonComponent::ClickCancel>(*this));
    }
    messageBox->SetActive(true);
}

void FixButtonComponent::ClickOk() const {
    // Hidden first, so the box is gone whatever becomes of the repair.
    messageBox->SetActive(false);
    Attempt(&DoFix);
}

void FixButtonComponent::ClickCancel() const { messageBox->SetActive(false); }

} // namespace Client
