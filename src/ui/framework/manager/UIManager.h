#pragma once

#include "core/IGameSystem.h"
#include "core/IStateExitHandler.h"
#include "core/Singleton.h"
#include "engine/base/Hash.h"
#include "engine/scene/Template.h"
#include "engine/task/Combine.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

class Camera;
class Canvas;
class IBackKeyHandler;
class IMiniGameWindow;
class ModalLayer;
class UILoading;
class UITipsWindow;
class UITransitionFade;

// Owns the six canvases, and tracks the owner of each template instance on them. It also orders the modal screens and
// dispatches the back key. It is part of the first scene, and lives for the whole run. Screens with a presenter are
// opened through UIManagerExtension.
class UIManager final : public Singleton<UIManager>, public IGameSystem, public IStateExitHandler {
 public:
  enum class VibrationKind { VeryShort = 1519, Short = 1520, ShortDouble = 1521 };

  // Where an instance goes: onto a canvas, or below an object.
  struct Place {
    Place(UI::Canvas canvas);
    Place(Ref<SceneObject> parent) : parent(parent) {}
    Ref<SceneObject> parent;
  };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  // Makes the system's windows, and covers the screen.
  void Setup() override;
  bool IsReady() const override { return ready; }
  void OnStateExit(const Object& state) override;

  Ref<Canvas> GetCanvas(UI::Canvas canvas) const;
  // Moves an object to another canvas and keeps its position on the screen.
  bool ChangeCanvas(SceneObject& moved, UI::Canvas canvas) const;
  void SetGraphicRaycasterEnable(UI::Canvas canvas, bool enable) const;
  void SetAllGraphicRaycasterEnable(bool enable) const;
  void PlayVibration(VibrationKind kind) const;

  // --- Instances of built-in templates (UIManagerTemplates.cpp). A path has no extension. Each returns nothing if
  // there is no such template, or no T on it; a task is cancelled if the owner or the parent goes while it loads. ---

  // A private instance: there may be many of one path, each with one owner.
  Task<Ref<SceneObject>> AddAsync(Place place, std::string path, UIOwner owner);
  template <class T>
  Task<Ref<T>> AddAsync(Place place, std::string path, UIOwner owner) {
    return OnSuccess(AddAsync(place, std::move(path), owner), &ComponentOf<T>);
  }
  // The same at once, of a template that the ResourceManager has preloaded.
  Ref<SceneObject> Add(Place place, std::string_view path, UIOwner owner);
  template <class T>
  Ref<T> Add(Place place, std::string_view path, UIOwner owner) {
    return ComponentOf<T>(Add(place, path, owner));
  }
  void Remove(UIOwner owner);
  void RemoveByInstance(Ref<SceneObject> instance);

  // Returns the shared instance of a path, which lives until its last owner unregisters.
  Task<Ref<SceneObject>> Register(Place place, std::string path, UIOwner owner);
  template <class T>
  Task<Ref<T>> Register(Place place, std::string path, UIOwner owner) {
    return OnSuccess(Register(place, std::move(path), owner), &ComponentOf<T>);
  }
  // Returns the number of instances that the owner held.
  int Unregister(UIOwner owner);
  // False if nobody holds that path.
  bool Unregister(std::string_view path, UIOwner owner);
  bool Contains(std::string_view path, UIOwner owner) const;
  // With a null owner, it finds the instance of any owner.
  Ref<SceneObject> Find(std::string_view path, UIOwner owner) const;
  template <class T>
  Ref<T> Find(std::string_view path, UIOwner owner) const {
    return ComponentOf<T>(Find(path, owner));
  }
  std::vector<Ref<SceneObject>> GetAllInstances(UIOwner owner) const;

  // --- Modal layers (UIManagerModal.cpp): the highest lie on the Modal canvas, the others on Common, blurred ---

  void SetExclusiveModal(SceneObject& screen, bool moveToModal);
  // True if it was a layer, and none of those that are the highest now wants the blur.
  bool ResetExclusiveModal(SceneObject& screen);
  bool ShouldTurnOffModalBlur(const SceneObject& closing) const;
  std::vector<Ref<ModalLayer>> GetActiveModalLayer(UI::Canvas canvas) const;
  // An open one was destroyed, hidden or shown again: all are put in order in the next frame.
  void NoteChangedModalLayers() { haveModalLayersChanged = true; }

  // --- The back key (UIManagerBackKey.cpp) ---

  // The most recently registered handler gets the key, unless it is a screen that is switched off. Registering a
  // handler again doesn't change its position. An open drop-down comes first, and a screen that is busy ignores the
  // key.
  void RegisterBackKeyHandler(Ref<IBackKeyHandler> handler);
  void UnregisterBackKeyHandler(Ref<IBackKeyHandler> handler);
  // The key is ignored while any guard is set. A destroyed guard no longer counts.
  void SetGuardBackKey(Ref<const Object> guard, bool up);
  bool IsGuardBackKey() const;
  // What a press of the key does.
  void GoBack();
  Task<> ConfirmExitApplication();

  // --- The tips and mini game windows, shown during long waits (UIManagerWindows.cpp) ---

  void OpenTips();
  void CloseTips();
  // Loads the window if need be and hands it to the latest `open`, unless it is closed meanwhile. Returns the
  // number of this opening.
  int OpenMiniGame(std::function<void(IMiniGameWindow&)> open);
  void CloseMiniGame();
  // Unless a later opening has taken the window over.
  void CloseMiniGame(int opening);
  bool IsMiniGameOpen() const { return isOpenMinigame; }
  Ref<IMiniGameWindow> FindMiniGame() const { return uiMiniGame; }  // null while it loads

  Ref<Camera> uiCamera;  // of the canvases below the blur
  Ref<UITransitionFade> uiTransitionFade;
  Ref<UILoading> uiLoading;
  Ref<UITipsWindow> uiTipsWindow;
  bool isTutorialGuardBackKey = false;

 private:
  struct RegisteredItem {
    Ref<SceneObject> uiObject;
    std::vector<UIOwner> owners;
  };
  struct NotRegisteredItem {
    Ref<SceneObject> uiObject;
    UIOwner owner;
  };
  using Layers = std::vector<Ref<ModalLayer>>;

  template <class T>
  static Ref<T> ComponentOf(Ref<SceneObject> instance) {
    return instance ? instance->Get<T>() : nullptr;
  }

  void OnCreate() override;
  Task<> MakeWindows();
  template <class T>
  Task<Ref<T>> AddWindow(std::string path);

  Task<AssetRef<Template>> LoadTemplate(std::string path, Place place, UIOwner owner);
  Ref<SceneObject> AddInstance(const AssetRef<Template>& original, Place place, UIOwner owner);
  void RemoveWhere(const std::function<bool(const NotRegisteredItem&)>& isMeant);
  int UnregisterWhere(const std::function<bool(const std::string& path, UIOwner)>& isMeant);
  void ReleaseForLostOwners();

  Layers OpenLayers() const;
  void MoveLayer(const ModalLayer& layer, UI::Canvas canvas) const;
  Layers ArrangeLayers() const;
  void MendModalLayers();
  void EndUnwantedBlur() const;

  Task<> LoadAndOpenMiniGame();

  std::array<Ref<Canvas>, UI::CanvasCount> canvases;
  // The templates that its own template lists, and all loaded since. Keeping them lets a screen reopen without a delay.
  std::vector<AssetRef<Template>> templates;
  bool nop = false;  // lets the device vibrate once at the end of the start-up

  Task<> startUp;
  bool ready = false;
  TextMap<RegisteredItem> uiRegisteredItems;
  std::vector<NotRegisteredItem> uiNotRegisteredItems;
  bool haveModalLayersChanged = false;
  std::vector<Ref<IBackKeyHandler>> backKeyHandlers;
  std::vector<Ref<const Object>> backKeyGuards;
  double backKeyTime = -1;  // when a screen got the key last
  bool isAskingToQuit = false;
  Ref<IMiniGameWindow> uiMiniGame;
  bool isLoadingMinigame = false;
  bool isOpenMinigame = false;
  std::function<void(IMiniGameWindow&)> openMiniGame;  // null once it has been called
  int miniGameOpenings = 0;
};

}  // namespace Qel
