#pragma once

#include <optional>

#include "core/Singleton.h"
#include "online/net/HomeRequest.h"
#include "online/user/IHomeSystem.h"
#include "proto/Forward.h"

namespace Qel {

class CustomRoomIdInputPresenter;
class CustomRoomPresenter;
class CustomRoomWaitingPresenter;
enum class CustomRoomCreateForm;
struct CustomRoomIdInputConfig;

// The window that keeps a room's members company until their battle begins, and the way through the older screens of
// private rooms. One of the home's managers.
class CustomRoomManager final : public Singleton<CustomRoomManager>, public IHomeSystem {
 public:
  Task<> Setup() override;
  bool IsReady() const override { return isReady; }

  // The latest call wins, also over an animation that is under way. Both end when the window has followed it.
  Task<> ShowWaiting() { return SetWaiting(true); }
  Task<> HideWaiting() { return SetWaiting(false); }

  // Sends a call that names only the room.
  template <class Rpc>
  static Task<HomeResponse<typename Rpc::Res>> Ask(std::string roomId, HomeRequestOption option) {
    typename Rpc::Req request;
    request.set_roomid(std::move(roomId));
    return HomeRequest::I()->Send<Rpc>(std::move(option), std::move(request));
  }
  // Opens a room and returns it, or nothing if that fails. Within a team the host's choice goes to the server, which
  // later brings all members into the room; then this returns nothing.
  static Task<std::optional<::common::CustomRoom>> MakeRoom(::Home::CreateCustomRoom_Req request);

  // --- The older screens. The lobby opens only the offline form of the first ---

  // The player chooses a stage, for a room or for a battle without others.
  Task<> CreateCustomRoom(CustomRoomCreateForm form);
  Task<> JoinCustomRoom(CustomRoomIdInputConfig config);
  Task<> ShowCustomRoomView(::common::CustomRoom room, bool isAudience);
  Task<> CloseCustomRoomView();

 private:
  Task<> SubmitCreate(::Home::CreateCustomRoom_Req request);
  Task<> SubmitJoin(Ref<CustomRoomIdInputPresenter> input, ::Home::JoinCustomRoom_Req request);
  Task<> SetWaiting(bool shown);
  Task<> Follow();

  bool isReady = false;
  bool isWaiting = false;
  Task<> following;
  Ref<CustomRoomWaitingPresenter> customRoomWaitingPresenter;  // it goes with the lobby
  Ref<CustomRoomPresenter> customRoomPresenter;
};

}  // namespace Qel
