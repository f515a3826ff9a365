/*
 * Sends the gacha requests to the home server and books a successful draw in the player's local
 * data. Both kinds of draw take the same path: the bill is built once, sent with the request, and
 * on success consumed locally before the server's totals overwrite what the player holds.
 * PublishUser comes after the changes to the user, and a failed draw returns its answer with
 * nothing booked. The list requests change no player data and report failure by an exception.
 */
#include "home/gacha/GachaNetworkClient.h"

#include "core/OpenViewCancelledException.h"
#include "engine/base/Log.h"
#include "online/masterdata/ParamException.h"
#include "online/net/HomeRequest.h"
#include "online/net/ServerDateTime.h"
#include "online/user/UserManager.h"
#include "tutorial/TutorialManager.h"

namespace Qel {
namespace {

// Ignoring this error leaves it to the caller, who finds it in the answer:
// StateGachaBullet::DrawAgain uses it to stop offering the draw.
HomeRequestOption OptionOfADraw() { return HomeRequestOption::Cancellation().AddIgnoreError(::enm::ERROR_PASSED_DATE); }

::common::Bill BillFor(const PlayGachaParam& param) {
  return UserData::I()->CreateBillData(param.paymentType, param.price, param.paymentId);
}

void TakePrize(const ::Home::PlayGangGacha::Res& answer) {
  const Ref<UserData> data = UserData::I();
  ::common::User& user = UserManager::I()->User();
  if (answer.has_gang()) {
    data->Gang->Overwrite(answer.gang().gangoverwrite());
    TutorialManager::OnPlayGangGacha(answer.gang().gangoverwrite().gangid());
  }
  if (answer.has_parts()) {
    for (const ::common::GangParts& part : answer.parts().partsoverwrite()) {
      // One try for each part: an exception that left the loop would end PlayGangGacha after the
      // payment was consumed but before PublishUser.
      try {
        data->Gang->Overwrite(part);
      } catch (const ParamException& unknown) {
        Log::Warning("a part is left out: {}", unknown.what());  // the rest counts all the same
      }
    }
    user.set_dollar(answer.parts().dollaroverwrite());
  }
  if (answer.has_gangoverlapping()) {
    user.set_dollar(answer.gangoverlapping().dollaroverwrite());
    // The new count goes to a gang that is already in the local data; an id that isn't there is
    // skipped.
    if (const auto gang = data->Gang->Get(answer.gangoverlapping().gangid()))
      gang->set_count(answer.gangoverlapping().gangcount());
  }
}

}  // namespace

// The price covers the whole draw, and playNum isn't multiplied in: with playNum 10 and price 300,
// a balance of 300 is enough and 299 is not.
bool CanPay(const PlayGachaParam& param) {
  return UserData::I()->BalanceFor(param.paymentType, param.paymentId) >= param.price;
}

namespace GachaNetworkClient {

Task<::Home::GetBulletGacha::Res> LoadBulletGachaList() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetBulletGacha>(HomeRequestOption::Cancellation(), {});
  if (answer.Failed()) throw OpenViewCancelledException();
  co_return answer.Body();
}

Task<::Home::GetGangGacha::Res> LoadGangGachaList() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetGangGacha>(HomeRequestOption::Cancellation(), {});
  if (answer.Failed()) throw OpenViewCancelledException();
  co_return answer.Body();
}

// Fetches the whole list anew and returns the first match in any category. A failed request throws
// here too, so it can't be mistaken for a gacha that is gone.
Task<std::optional<::Home::GetBulletGacha::Gacha>> LoadBulletGacha(int32_t gachaId) {
  const auto answer = co_await LoadBulletGachaList();
  for (const auto& category : answer.gachalist()) {
    for (const auto& gacha : category.gacha()) {
      if (gacha.gachaid() == gachaId) co_return gacha;
    }
  }
  co_return std::nullopt;
}

Task<BulletGachaAnswer> PlayBulletGacha(PlayBulletGachaParam param) {
  ::Home::PlayBulletGacha::Req request;
  request.set_gachaid(param.gachaId);
  request.set_pattern(param.pattern);
  request.set_buttonno(param.buttonNo);
  request.set_playnum(param.playNum);
  const ::common::Bill bill = BillFor(param);
  *request.mutable_bill() = bill;
  BulletGachaAnswer answer =
      co_await HomeRequest::I()->Send<::Home::PlayBulletGacha>(OptionOfADraw(), std::move(request));
  if (answer.Failed()) co_return answer;

  const Ref<UserData> data = UserData::I();
  ::common::User& user = UserManager::I()->User();
  // The payment is consumed first so that the server's totals, which replace the local ones, have
  // the last word.
  data->ConsumeAssets(user, bill);
  user.set_dollar(answer.Body().dollaroverwrite());
  for (const ::common::Bullet& bullet : answer.Body().bulletoverwrite()) data->Bullet->Overwrite(bullet);
  for (const ::common::Ticket& ticket : answer.Body().ticketoverwrite()) data->Ticket->Overwrite(ticket);
  UserManager::I()->PublishUser();
  data->UpdateBulletGachaPlayTime(param.gachaId, ServerDateTime::I()->NowUnixTime());
  // An empty list has no element 0 to read, hence the test.
  if (!answer.Body().bulletoverwrite().empty())
    TutorialManager::OnPlayBulletGacha(answer.Body().bulletoverwrite(0).bulletid());
  co_return answer;
}

Task<GangGachaAnswer> PlayGangGacha(PlayGangGachaParam param) {
  ::Home::PlayGangGacha::Req request;
  request.set_gachaid(param.gachaId);
  request.set_buttonno(param.buttonNo);
  const ::common::Bill bill = BillFor(param);
  *request.mutable_bill() = bill;
  GangGachaAnswer answer = co_await HomeRequest::I()->Send<::Home::PlayGangGacha>(OptionOfADraw(), std::move(request));
  if (answer.Failed()) co_return answer;
  UserData::I()->ConsumeAssets(UserManager::I()->User(), bill);
  TakePrize(answer.Body());
  UserManager::I()->PublishUser();
  co_return answer;
}

}  // namespace GachaNetworkClient

}  // namespace Qel
