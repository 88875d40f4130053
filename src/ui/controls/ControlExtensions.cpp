/*
 * Gives a button or toggle one script listener in place of those it had; that of a toggle goes
 * through an object that filters the changes.
 */
#include "ui/controls/ControlExtensions.h"

namespace Client {

void ButtonExtensions::SetClickListener(UI::Button& button, const Sys::Action<>& action) {
    button.onClick.RemoveScriptListeners();
    button.onClick.AddScriptListener(action);
}

class ToggleClickListener : public Sys::Object {
    ENGINE_TYPE(ToggleClickListener, Sys::Object)

public:
    explicit ToggleClickListener(Sys::Action<bool> callback) : callback(std::move(callback)) {}

    void Hear(bool on) {
        if (!on || isCalling) return;
        // The assignment yields isCalling itself, so flag refers to the member and clears it on
        // every way out, an exception included. Until then, changes made by the callback are
        // ignored.
        const struct Calling {
            bool& flag;
            ~Calling() { flag = false; }
        } calling{isCalling = true};
        callback(true);
    }

private:
    const Sys::Action<bool> callback;
    bool isCalling = false;
};
ENGINE_DESCRIBE(ToggleClickListener) {}

void ToggleExtensions::AddClickListener(UI::Toggle& toggle, const Sys::Action<bool>& callback) {
    toggle.onValueChanged.RemoveScriptListeners();
    // An empty callback just removes the old listeners.
    if (callback) toggle.onValueChanged.AddScriptListener(Bind<&ToggleClickListener::Hear>(*New<ToggleClickListener>(callback)));
}

} // namespace Client
