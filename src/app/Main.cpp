#include "app/FirstScene.h"
#include "engine/app/Application.h"

int main(int argc, char** argv) {
  Qel::Application::I()->title = "J.Y.R.N";
  return Qel::Application::Main(argc, argv, "jyrn", &Qel::LoadFirstScene);
}
