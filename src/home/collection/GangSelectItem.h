#pragma once

#include <optional>

#include "proto/common.pb.h"
#include "proto/tables/Forward.h"
#include "ui/framework/lists/RowList.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Text;

// A gang of the gang menu. `user` is the player's record of it, or one for display alone: then its `count` is 0.
struct GangParams {
  ::common::Gangster user;
  bool isSelected = false;
};

// Its role, such as "Hunter". The texts are those of TextUIBullet.
std::string GangTypeName(const ::GangData::Item& gang);
std::string GangTypeImagePath(const ::GangData::Item& gang);

class GangSelectItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const GangParams& gang);

  std::optional<GangParams> gangParam;

 private:
  PictureSlot portrait;
  PictureSlot typeImage;
  Ref<Text> nameText;
  Ref<SceneObject> selectedMark;
  Ref<SceneObject> shade;  // over a gang that the player lacks
};

class GangSelectList final : public RowList<GangParams, GangSelectItem> {};

// A choice of the costume editor. The id 0 is to wear nothing there.
struct CostumePart {
  int64_t partId = 0;
  bool isWorn = false;
};

class CostumePartItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const CostumePart& part);
  int64_t PartId() const { return partId; }

 private:
  PictureSlot picture;
  Ref<Text> nameText;
  Ref<SceneObject> wornMark;

  int64_t partId = 0;
};

class CostumePartList final : public RowList<CostumePart, CostumePartItem> {};

}  // namespace Qel
