#pragma once

#include <variant>
#include <vector>

#include "home/gacha/GachaNetworkClient.h"
#include "ui/framework/lists/RowList.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Button;
class Text;

using GachaParam = std::variant<PlayBulletGachaParam, PlayGangGachaParam>;

// What a draw button shows and asks for.
struct GachaOffer {
  GachaParam param;
  std::string caption;
  bool isAvailable = true;
};

class GachaPlayButton final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Setup(const GachaOffer& offer);

  // Null for a draw of the other kind.
  const PlayBulletGachaParam* BulletParam() const { return std::get_if<PlayBulletGachaParam>(&param); }
  const PlayGangGachaParam* GangParam() const { return std::get_if<PlayGangGachaParam>(&param); }

  Ref<Button> button;

 private:
  Ref<Text> captionText;
  Ref<Text> priceText;
  PictureSlot priceIcon;
  Ref<SceneObject> lockMark;
  Ref<SceneObject> glow;  // the player can afford it

  GachaParam param;
};

// One gacha, of cards, gangs or costumes.
struct GachaModel {
  struct TicketReward {
    int32_t ticketId = 0;
    int32_t requiredPlayCount = 0;
  };

  int displaySize = 0;  // the place of its template
  std::string bannerUrl;
  std::string infoUrl;  // opens with a tap on the banner
  std::string endDate;
  std::string comment;  // in place of the left button
  std::optional<GachaOffer> left;
  GachaOffer right;
  std::vector<TicketReward> ticketRewards;
};

class GachaItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const GachaModel& gacha);

  Ref<GachaPlayButton> leftButton;
  Ref<GachaPlayButton> rightButton;

 private:
  void OnCreate() override;

  PictureSlot banner;
  Ref<Button> bannerButton;
  Ref<Text> endDateText;
  Ref<Text> commentText;
  Ref<Text> ticketText;
  PictureSlot ticketIcon;

  std::string infoUrl;
};

class GachaItemList final : public RowList<GachaModel, GachaItem> {
 private:
  int KindOf(const GachaModel& gacha) const override { return gacha.displaySize; }
};

// The menu's rows. A gacha that the player has used up is left out.
std::vector<GachaModel> ToModels(const ::Home::GetBulletGacha::Res& answer);
std::vector<GachaModel> ToModels(const google::protobuf::RepeatedPtrField<::Home::GetGangGacha::Gacha>& gachas);

}  // namespace Qel
