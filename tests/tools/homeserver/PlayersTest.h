#pragma once

#include "tests/tools/homeserver/Lobby.h"
#include "tools/homeserver/Assets.h"

namespace Qel::Serving {

// Two players who have just joined.
class PlayersTest : public Lobby {
 protected:
  Assets AssetsOf(int64_t userId) { return {service->Storage(), service->Place(), userId}; }
  // Changes what an account owns, behind its client's back.
  void Change(int64_t userId, const std::function<void(Assets&)>& change) {
    Assets assets = AssetsOf(userId);
    change(assets);
    assets.Save();
  }
  ::common::User User(int64_t userId) { return service->Storage().Load<::common::User>(userId); }

  // As a client does whose answer was lost.
  static ::Home::Response Resend(Device& device, const std::string& body) {
    --device.requestId;
    return device.Send(body);
  }

  Device mika = NewDevice();
  Device ren = NewDevice();
  const int64_t mikasId = mika.Join("Mika");
  const int64_t rensId = ren.Join("Ren");
};

}  // namespace Qel::Serving
