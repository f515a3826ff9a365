// Shows one template that brings its own camera and light. The art scripts take their pictures of models with it.
//   scripts/example still /tmp/Lineup.prefab --screen 1600x500

#include <filesystem>
#include <stdexcept>

#include "engine/app/Application.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/scene/Template.h"

namespace Qel {
namespace {

void Start() {
  const std::vector<std::string>& arguments = Application::I()->arguments;
  if (arguments.size() != 1) throw std::invalid_argument("name the file of one template");
  const std::filesystem::path file = std::filesystem::absolute(arguments.front());
  BuiltinAssets::I()->Mount(QEL_SERVED_CONTENT);
  BuiltinAssets::I()->Mount(file.parent_path());
  Instantiate(BuiltinAssets::I()->LoadNow<Template>(file.filename()));
}

}  // namespace
}  // namespace Qel

int main(int argc, char** argv) { return Qel::Application::Main(argc, argv, "still", &Qel::Start); }
