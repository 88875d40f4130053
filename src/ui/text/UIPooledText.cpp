/*
 * Takes a generator from a shared pool on first use, or makes one if the pool is empty, and puts
 * it back on disable.
 */
#include "ui/text/UIPooledText.h"

namespace Client {

ENGINE_DESCRIBE(UIPooledText) {}

static std::vector<std::unique_ptr<TextGenerator>> pool;

TextGenerator& UIPooledText::Generator() {
    if (!taken && !pool.empty()) {
        taken = std::move(pool.back());
        pool.pop_back();
    } else if (!taken)
        taken = std::make_unique<TextGenerator>();
    return *taken;
}

void UIPooledText::OnDisable() {
    if (taken) {
        // The next text must not find this one's layout in it.
        taken->Invalidate();
        pool.push_back(std::move(taken));
    }
    UI::Text::OnDisable();
}

} // namespace Client
