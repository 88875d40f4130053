/*
 * Uses SDL's clipboard and falls back to `ownText` if that gives nothing.
 */
#include "engine/platform/Clipboard.h"

#include <SDL.h>
#include <memory>

namespace Engine {

static std::string ownText;

std::string Clipboard::Get() {
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), &SDL_free);
    return text && *text ? text.get() : ownText;
}

// Zero means success; the own copy is then emptied, lest `Get` return an outdated text later.
void Clipboard::Set(const std::string& text) { ownText = SDL_SetClipboardText(text.c_str()) == 0 ? "" : text; }

} // namespace Engine
