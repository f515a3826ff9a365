#pragma once

namespace Qel {

// Starts the game: the scene holds the managers, and the GameManager among them does the rest.
void LoadFirstScene();

}  // namespace Qel
