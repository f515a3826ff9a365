#pragma once

#include "engine/task/Task.h"
#include "home/community/RelationshipService.h"

namespace Qel {

class Button;
class CorrectedInputField;
class Dropdown;
class FollowerListView;
class Text;

// Those whom the player follows, or those who follow the player, in an order of the player's choice.
class FollowListPanel final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // The first page, unless there is one.
  void ShowFirstPage();

 private:
  void OnCreate() override;
  Task<> Reload();
  Task<std::vector<Relationship>> FetchPlayerList(RelationshipService::Query query);

  bool showsFollowers = false;
  Ref<FollowerListView> listView;
  Ref<Dropdown> sortDropdown;
  Ref<Text> followNumText;

  int shownSort = -1;  // the chosen one, once its players are in the list
};

// Finds players by the first letters of their names.
class SearchPlayerPanel final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

 private:
  void OnCreate() override;
  void OnStart() override;
  Task<> Search();

  Ref<FollowerListView> listView;
  Ref<CorrectedInputField> playerNameInputField;
  Ref<Button> searchButton;
  Ref<Text> noItemText;  // shown in place of the players: how to search, or that nobody was found
};

}  // namespace Qel
