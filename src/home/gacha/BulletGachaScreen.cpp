/*
 * Plays a card draw as an animation, then lists its cards and what else it brought. Play starts
 * with BuildUp and then goes through the cards by index: DropBullet, ShowCard, and a wait until
 * Next sets the source in tap. The result part works alike: Show waits on the source in decision,
 * which Decide sets from the buttons. A source is made anew for the wait it serves, and both card
 * loops stop at the shorter of the two card lists in the answer.
 */
#include "home/gacha/BulletGachaScreen.h"

#include "battle/hud/HudParts.h"
#include "battle/hud/deck/BulletIcon.h"
#include "core/game/Card.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "home/gacha/DrawnCard.h"
#include "home/gacha/GachaStage.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/user/UserManager.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletLimitBreak.pb.h"
#include "ui/framework/dialogs/GetItemDialog.h"
#include "ui/framework/widgets/DoubleTap.h"
#include "ui/framework/widgets/InterfaceSound.h"

namespace Qel {
namespace {

const Registered<BulletGachaDrawAnimation, BulletGachaResult> registered;

}  // namespace

// The server's effect counts only if a known card above R is in the draw. With such a card UR
// gives 3, SR gives 2 and other effects 1; without one even UR gives 1. An id that the catalog
// lacks doesn't count as rare.
int BuildUpLevel(const ::Home::PlayBulletGacha::Res& draw) {
  const bool hasRareCard = std::ranges::any_of(draw.bulletoverwrite(), [](const ::common::Bullet& bullet) {
    const auto* row = BulletDataCatalog::I()->FindById(bullet.bulletid());
    return row && row->rarity() > int(Game::Card::Rarity::R);
  });
  if (!hasRareCard) return 1;
  if (draw.effect() == ::Home::PlayBulletGacha::Res::UR) return 3;
  return draw.effect() == ::Home::PlayBulletGacha::Res::SR ? 2 : 1;
}

void GachaGains::Add(const ::Home::PlayBulletGacha::Res& draw) {
  dollars += draw.dollareffect();
  for (const auto& effect : draw.bulleteffect()) {
    goldenDollars += effect.goldendollar();
    limitDollars += effect.limitdollar();
  }
  // Tickets are merged by id, so that ShowGains opens one dialog for an id, however many draws
  // brought it: 2 of a ticket and later 3 more make one entry of 5.
  for (const ::common::Ticket& gained : draw.ticketeffect()) {
    const auto same = std::ranges::find(tickets, gained.id(), &::common::Ticket::id);
    if (same == tickets.end()) {
      tickets.push_back(gained);
    } else {
      same->set_count(same->count() + gained.count());
    }
  }
}

// --- The cards one by one ---

void BulletGachaDrawAnimation::Fields(FieldVisitor& f) {
  f("backdrop", backdrop);
  f("card", card);
  f("leftText", leftText);
  f("tapButton", tapButton);
  f("skipButton", skipButton);
  f.Function("Next", &BulletGachaDrawAnimation::Next);
}

void BulletGachaDrawAnimation::OnCreate() {
  tapButton->onClick.Add(this, &BulletGachaDrawAnimation::Next);
  skipButton->onClick.Add(this, [this] {
    // Set before Next, because Next may wake Play, which looks at the flag to decide whether to go
    // on.
    isSkipping = true;
    Next();
  });
}

void BulletGachaDrawAnimation::OnDestroy() {
  if (stage) Destroy(stage->object);
}

Task<> BulletGachaDrawAnimation::LoadStage() {
  stage = co_await GachaStage::Load(&Game::CharacterRecord::BulletGachaEventObjectPath,
                                    UserManager::I()->GetMainCharacter())
              .EndWith(this);
  backdrop->SetActive(!stage);
}

void BulletGachaDrawAnimation::Next() {
  // Play sets this time to hold a lone card on the screen; a tap before it is dropped, not kept
  // for later.
  if (Time::Now() < takesTapsFrom) return;
  if (stage) stage->Skip();
  if (tap) tap->Set();
}

Task<> BulletGachaDrawAnimation::Play(BulletGachaAnswer draw) {
  object->SetActive(true);
  isSkipping = false;
  int left = 0;
  // Counts copies, not kinds: with 3, 1 and 1 copies it starts at 5, and the cards show 2, 1 and
  // then no number.
  for (const auto& effect : draw.Body().bulleteffect()) left += effect.count();
  co_await BuildUp(BuildUpLevel(draw.Body()));
  const int kinds = std::min(draw.Body().bulletoverwrite_size(), draw.Body().bulleteffect_size());
  const bool isSingle = kinds == 1;  // no overview follows, so the player must see this card
  for (int i = 0; i < kinds; ++i) {
    // Once the player skips, the falls are left out. With several kinds the loop ends below; a
    // lone card is still shown and waits for its tap.
    if (!isSkipping) co_await DropBullet();
    if (isSkipping && !isSingle) break;
    left -= draw.Body().bulleteffect(i).count();
    // The source has to exist before ShowCard, which calls Next for a card it doesn't know. That
    // sets this source, and the await below then ends without a tap.
    const Task<> tapped = tap.emplace(this).Answer();
    ShowCard(draw.Body(), i, left);
    // Set after ShowCard, or its call of Next for an unknown card would be dropped and the draw
    // would wait for a real tap.
    if (isSingle) takesTapsFrom = Time::Now() + DoubleTapSeconds;
    co_await tapped;
  }
  object->SetActive(false);
}

Task<> BulletGachaDrawAnimation::BuildUp(int level) {
  card->object->SetActive(false);
  leftText->object->Parent()->SetActive(false);
  InterfaceSound::Play("Sound/SE/Common/se_gacha_bullet_start");
  if (!stage) co_return;
  stage->SetLevel(level);
  stage->Say(SoundDefine::VoiceGroupId::Menu_Barett_Gacha);
  co_await stage->Play();
}

// A tap ends it early.
Task<> BulletGachaDrawAnimation::DropBullet() {
  if (!stage) co_return;
  card->object->SetActive(false);
  stage->DropBullet();
  // The source of the card before has already been set and would end the loop at once; before the
  // first card of the first draw there is none to ask.
  tap.emplace(this);
  const double end = Time::Now() + GachaStage::FallSeconds;
  while (!tap->IsDone() && Time::Now() < end) co_await NextFrame();
}

void BulletGachaDrawAnimation::ShowCard(const ::Home::PlayBulletGacha::Res& draw, int index, int left) {
  const ::common::Bullet& held = draw.bulletoverwrite(index);
  const auto& effect = draw.bulleteffect(index);
  const auto* bullet = BulletDataCatalog::I()->FindById(held.bulletid());
  if (!bullet) return Next();  // of a later version
  // Reckoned from the copies held after the draw. If there is no progress to report, the text for
  // the maximum is shown.
  const auto progress = BulletLimitBreakCatalog::I()->ProgressToNextStep(bullet->rarity(), held.count());
  card->Show(*bullet, {.copies = effect.count(),
                       .heldCopies = held.count(),
                       .isFirst = effect.first(),
                       .duration = TextOf(TextUIGacha::BULLET_GACHA_RESULT_DURATION_TIME, bullet->durationtime()),
                       .charge = TextOf(TextUIGacha::BULLET_GACHA_RESULT_CHARGE_TIME, bullet->chargetime()),
                       .nextLimitBreak = progress ? TextOf(TextUIGacha::BULLET_GACHA_RESULT_REQUIRED_BULLET_NUM,
                                                           progress->copies, progress->required)
                                                  : TextOf(TextUIGacha::BULLET_GACHA_RESULT_LIMITBREAK_MAX)});
  leftText->SetText(std::to_string(left));
  leftText->object->Parent()->SetActive(left > 0);
  if (!stage) return;
  stage->Say(static_cast<SoundDefine::VoiceGroupId>(BulletDataExt::GetRarityVoiceGroupId(*bullet)));
  if (bullet->rarity() > int(Game::Card::Rarity::R)) stage->Cheer();
}

// --- The result ---

void BulletGachaResult::Fields(FieldVisitor& f) {
  f("content", content);
  f("cardPattern", cardPattern);
  f("againButton", againButton);
  f("closeButton", closeButton);
  f("getItemDialog", getItemDialog);
  f.Function("Decline", &BulletGachaResult::Decline);
}

void BulletGachaResult::OnCreate() {
  cardPattern->SetActive(false);
  againButton->onClick.Add(this, [this] { Decide(true); });
  closeButton->onClick.Add(this, [this] { Decide(false); });
}

// Before the first Show there is no source, and a press or Decline does nothing.
void BulletGachaResult::Decide(bool drawsAgain) {
  if (decision) decision->Set(drawsAgain);
}

Task<bool> BulletGachaResult::Show(BulletGachaAnswer draw, bool canDrawAgain) {
  content->SetActive(true);
  againButton->object->SetActive(canDrawAgain);
  for (const Ref<SceneObject>& old : std::exchange(cards, {})) Destroy(old);
  const int kinds = std::min(draw.Body().bulletoverwrite_size(), draw.Body().bulleteffect_size());
  for (int i = 0; i < kinds; ++i) {
    const auto& effect = draw.Body().bulleteffect(i);
    const auto* bullet = BulletDataCatalog::I()->FindById(effect.bulletid());
    // A card that the catalog lacks gets no icon, so there may be fewer icons than kinds.
    if (!bullet) continue;
    const Ref<SceneObject> icon = cards.emplace_back(Instantiate(*cardPattern, cardPattern->Parent()));
    icon->SetActive(true);
    icon->Get<BulletIcon>()->Setup(*bullet, &draw.Body().bulletoverwrite(i), effect.first());
    icon->FindDeepChild("Count")->Get<Text>()->SetText(effect.count() > 1 ? fmt::format("×{}", effect.count()) : "");
  }
  const bool drawsAgain = co_await decision.emplace(this).Answer();
  content->SetActive(false);
  co_return drawsAgain;
}

// Shows one dialog after another, and none for an amount of zero. The gains are taken by value, so
// the coroutine has its own copy across the waits.
Task<> BulletGachaResult::ShowGains(GachaGains gains) const {
  if (gains.dollars > 0) co_await getItemDialog->ShowGetDollarDialog(gains.dollars, "");
  if (gains.goldenDollars > 0)
    co_await getItemDialog->ShowGetDollarDialog(gains.goldenDollars,
                                                TextOf(TextUIGacha::BULLET_GACHA_RESULT_OBTAIN_GOLDEN_BULLET_DOLLAR));
  if (gains.limitDollars > 0)
    co_await getItemDialog->ShowGetDollarDialog(gains.limitDollars,
                                                TextOf(TextUIGacha::BULLET_GACHA_RESULT_OBTAIN_BULLET_LIMIT_BONUS));
  for (const ::common::Ticket& ticket : gains.tickets)
    co_await getItemDialog->ShowGetTicketDialog(ticket.id(), ticket.count(),
                                                TextOf(TextUIGacha::BULLET_GACHA_RESULT_OBTAIN_GACHA_TICKET));
}

}  // namespace Qel
