/*
 * Loads the game data that the developers' scenes need, then opens the scene chosen by the command
 * line. Run goes through this in order: master data, settings, scene, end of the fade. For most
 * choices it stops there and leaves the scene to its user. With a folder for photographs it goes
 * on, lets the studio write its pictures, and quits with an exit code that a script can test.
 */
#include "devtools/StateDevTool.h"

#include "devtools/studio/PartsPhotoStudio.h"
#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Search.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "shell/GameManager.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

const Option modelViewer("model-viewer", "", "look at every gang, part and motion, in place of the game");
const Option photoStudio("photo-studio", "", "take pictures of the gangs' parts, in place of the game");
const Option testComponents("test-components", "", "try the developers' test components, in place of the game");
const Option photographParts("photograph-parts", "FOLDER",
                             "let the photo studio write a picture of every part there, and quit");

}  // namespace

// The folder option is enough by itself; it does not need the photo studio option beside it.
bool StateDevTool::IsWanted() { return modelViewer || photoStudio || photographParts || testComponents; }

Task<> StateDevTool::Run() {
  Input::I()->multiTouchEnabled = true;
  const LoadSet tables{GangDataCatalog::I(), GangPartsDataCatalog::I(), GangPartsSetDataCatalog::I(),
                       Texts(TextType::TextGang)};
  // A failed load throws and so ends Run here, before a scene is opened without its data.
  co_await MasterDataHelper::I()->Load(tables, {.showUi = false, .throws = true});
  co_await GameManager::I()->LoadSettingsFromAssetBundle();

  // The studio comes first, so it wins if the test components are asked for as well. The model
  // viewer needs no test, because it is what remains when no other option is set.
  const std::string_view path = photoStudio || photographParts ? "DevTools/PartsPhotoStudio.scene"
                                : testComponents               ? "DevTools/TestComponents.scene"
                                                               : "DevTools/ModelViewer.scene";
  Scenes::I()->Load(*BuiltinAssets::I()->LoadNow<Template>(std::string(path)));
  UIManager::I()->uiTransitionFade->End(0);
  if (!photographParts) co_return;

  co_await NextFrame(2);  // wait until the studio has started
  // The folder option has also chosen the studio's scene above, so the studio can be found here.
  // Try turns a failure into a value, so that it is logged and the application still quits.
  const Outcome<int> count =
      co_await Try(FindObjectOfType<PartsPhotoStudio>()->CaptureEveryPart(photographParts.Text()));
  if (count) Log::Info("{} pictures are in {}", *count.value, photographParts.Text());
  if (!count) Log::Failure("the photo studio", count.failure);
  // The exit code is 0 if the capture succeeded and 1 if it failed.
  Application::I()->Quit(count ? 0 : 1);
}

}  // namespace Qel
