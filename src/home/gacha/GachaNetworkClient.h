#pragma once

#include <optional>
#include <string>

#include "online/net/HomeResponse.h"
#include "online/user/UserData.h"
#include "proto/home.pb.h"

namespace Qel {

// What a draw costs, and which button of which gacha asks for it.
struct PlayGachaParam {
  int32_t gachaId = 0;
  int32_t buttonNo = 0;  // 0 is the left one, 1 the right one
  int32_t playNum = 1;
  PaymentType paymentType = PaymentType::Free;
  int32_t paymentId = 0;  // the ticket's
  int32_t price = 0;
};
// Whether the player has enough for a draw.
bool CanPay(const PlayGachaParam& param);

struct PlayBulletGachaParam : PlayGachaParam {
  int32_t pattern = 0;  // the server wants it back
};
struct PlayGangGachaParam : PlayGachaParam {};

using BulletGachaAnswer = HomeResponse<::Home::PlayBulletGacha::Res>;
using GangGachaAnswer = HomeResponse<::Home::PlayGangGacha::Res>;

// The gacha's requests. A draw that has succeeded is booked before it returns: await it with UserData::Keep. One whose
// gacha is over answers with ERROR_PASSED_DATE, and shows no dialog.
namespace GachaNetworkClient {

// Both lists throw OpenViewCancelledException if the server hasn't answered.
Task<::Home::GetBulletGacha::Res> LoadBulletGachaList();
Task<::Home::GetGangGacha::Res> LoadGangGachaList();
// Nothing if it is no longer offered.
Task<std::optional<::Home::GetBulletGacha::Gacha>> LoadBulletGacha(int32_t gachaId);

Task<BulletGachaAnswer> PlayBulletGacha(PlayBulletGachaParam param);
Task<GangGachaAnswer> PlayGangGacha(PlayGangGachaParam param);

}  // namespace GachaNetworkClient

}  // namespace Qel
