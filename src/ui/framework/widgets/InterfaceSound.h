#pragma once

#include <string>

// The one way in which the interface makes a sound.
namespace Qel::InterfaceSound {

// Once, in two dimensions. An empty path is silent.
void Play(const std::string& path);

}  // namespace Qel::InterfaceSound
