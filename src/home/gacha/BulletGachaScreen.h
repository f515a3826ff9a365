#pragma once

#include <optional>

#include "engine/task/Source.h"
#include "home/gacha/GachaNetworkClient.h"

namespace Qel {

class Button;
class DrawnCard;
class GachaStage;
class GetItemDialog;
class Text;

// What a visit of the draw screen has brought beside the cards.
struct GachaGains {
  void Add(const ::Home::PlayBulletGacha::Res& draw);

  int64_t dollars = 0;
  int64_t goldenDollars = 0;  // for golden bullets
  int64_t limitDollars = 0;   // for copies beyond the last limit break
  std::vector<::common::Ticket> tickets;
};

// The player's gang fires a revolver at the sky, the better the cards the more precious. Then the cards fall one by
// one.
class BulletGachaDrawAnimation final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Call it once, while the screen is covered. If the gang has no stage, a draw shows only the cards.
  Task<> LoadStage();
  // Ends when the player has seen every card, or skips them.
  Task<> Play(BulletGachaAnswer draw);
  // What a tap does.
  void Next();

 private:
  void OnCreate() override;
  void OnDestroy() override;
  Task<> BuildUp(int level);
  Task<> DropBullet();
  void ShowCard(const ::Home::PlayBulletGacha::Res& draw, int index, int left);

  Ref<SceneObject> backdrop;  // in place of a stage
  Ref<DrawnCard> card;
  Ref<Text> leftText;  // how many cards are still to come
  Ref<Button> tapButton;
  Ref<Button> skipButton;

  Ref<GachaStage> stage;
  std::optional<Source<>> tap;
  bool isSkipping = false;
  double takesTapsFrom = 0;
};

// All cards of a draw, and then what came with them.
class BulletGachaResult final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Whether the player wants to draw again.
  Task<bool> Show(BulletGachaAnswer draw, bool canDrawAgain);
  Task<> ShowGains(GachaGains gains) const;
  void Decline() { Decide(false); }

 private:
  void OnCreate() override;
  void Decide(bool drawsAgain);

  Ref<SceneObject> content;
  Ref<SceneObject> cardPattern;  // an icon, with the number of copies in "Count"
  Ref<Button> againButton;
  Ref<Button> closeButton;
  Ref<GetItemDialog> getItemDialog;

  std::vector<Ref<SceneObject>> cards;
  std::optional<Source<bool>> decision;
};

// How much the build-up promises, from 1 to 3.
int BuildUpLevel(const ::Home::PlayBulletGacha::Res& draw);

}  // namespace Qel
