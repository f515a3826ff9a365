/*
 * Copies text to and from SDL's clipboard while a window exists, and otherwise reads back the last
 * text that was set here.
 */
#include "engine/input/Clipboard.h"

#include <SDL.h>

#include "engine/display/Display.h"

namespace Qel {
namespace {

struct OwnClipboard : Service<OwnClipboard> {
  std::string text;
};

bool HasWindow() { return Display::IfCreated() && Display::I()->HasWindow(); }

}  // namespace

std::string Clipboard::Get() {
  if (!HasWindow()) return OwnClipboard::I()->text;
  // SDL hands over a buffer that the caller must release with SDL_free.
  const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), &SDL_free);
  return text ? text.get() : "";
}

void Clipboard::Set(const std::string& text) {
  OwnClipboard::I()->text = text;
  if (HasWindow()) SDL_SetClipboardText(text.c_str());
}

}  // namespace Qel
