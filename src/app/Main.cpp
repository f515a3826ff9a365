#include "app/FirstScene.h"
#include "engine/app/Application.h"

int main(int argc, char** argv) { return Qel::Application::Main(argc, argv, "jyrn", &Qel::LoadFirstScene); }
