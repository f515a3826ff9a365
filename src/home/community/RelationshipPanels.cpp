/*
 * Fills two lists of players page by page: one with follows or followers in a chosen order, one
 * with the results of a name search. Both give LoadFrom a function that asks for the rows after
 * those already held, and both run their loading under WhileBusy. The follow list remembers an
 * order only once its players have arrived, and goes back to it when a reload fails.
 */
#include "home/community/RelationshipPanels.h"

#include <algorithm>
#include <array>

#include "engine/fields/Fields.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/graphics/Text.h"
#include "home/community/FollowerListItem.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/enumeration.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/CorrectedInputField.h"
#include "ui/framework/widgets/WordCheck.h"

namespace Qel {
namespace {

const Registered<FollowListPanel, SearchPlayerPanel> registered;

struct FollowerSort {
  ::enm::PlayerSort type;
  bool desc;
  TextUIFollow name;
};
// The dropdown's value is an index into this array, and its options are built in the same order,
// so moving an entry moves its option too.
constexpr std::array FollowerSorts{
    FollowerSort{::enm::PLAYER_SORT_ACTIVE_DATE, true, TextUIFollow::SORT_ACTIVE_DATE},
    FollowerSort{::enm::PLAYER_SORT_BATTLE_RANK, true, TextUIFollow::SORT_BATTLE_RANK},
    FollowerSort{::enm::PLAYER_SORT_PLAYER_NAME, false, TextUIFollow::SORT_PLAYER_NAME},
    FollowerSort{::enm::PLAYER_SORT_FOLLOW_EXCHANGE, true, TextUIFollow::SORT_FOLLOW_EXCHANGE},
};

}  // namespace

void FollowListPanel::Fields(FieldVisitor& f) {
  f("showsFollowers", showsFollowers);
  f("listView", listView);
  f("sortDropdown", sortDropdown);
  f("followNumText", followNumText);
}

void FollowListPanel::OnCreate() {
  sortDropdown->onValueChanged.Add(this, [this] { WhileBusy(*this, Reload()); });
}

void FollowListPanel::ShowFirstPage() {
  // Stays negative until a load has succeeded, so a failed first page is asked for again at the
  // next call.
  if (shownSort >= 0) return;
  std::vector<std::string> names;
  for (const FollowerSort& sort : FollowerSorts) names.push_back(TextOf(sort.name));
  sortDropdown->SetOptions(std::move(names));
  WhileBusy(*this, Reload());
}

// If it fails, the players stay, and so does the order that they are in.
Task<> FollowListPanel::Reload() {
  const int chosen = sortDropdown->Value();
  // The array is static, so the function below can keep this reference for later pages, after this
  // coroutine has ended.
  const auto& sort = FollowerSorts.at(chosen);
  const Outcome<void> loaded = co_await Try(listView->LoadFrom([this, &sort](const auto& held, int wanted) {
    // The count of the held rows is the next offset: with 20 held and 10 wanted, it asks for rows
    // 20 to 29.
    return FetchPlayerList({.offset = int(held.size()), .limit = wanted, .sort = sort.type, .desc = sort.desc});
  }));
  if (loaded) {
    shownSort = chosen;
  } else if (shownSort < 0) {
    listView->SetRows({});  // says that there is nobody
  }
  // A notice would start another reload. If order 2 fails while order 0 is shown, the dropdown
  // returns to 0.
  sortDropdown->SetValueWithoutNotify(shownSort);
}

Task<std::vector<Relationship>> FollowListPanel::FetchPlayerList(RelationshipService::Query query) {
  const RelationshipService::Page page =
      co_await (showsFollowers ? RelationshipService::Followers(query) : RelationshipService::Follows(query));
  const int most = int(ParamAllCatalog::I()->GetByKey("FRIEND_01").param01());
  // The total is that of the whole list, not of the rows loaded so far. Follows are shown against
  // their maximum, such as 12/50, and followers as a plain number.
  followNumText->SetText(showsFollowers ? std::to_string(page.totalCount)
                                        : fmt::format("{}/{}", page.totalCount, most));
  co_return page.players;
}

void SearchPlayerPanel::Fields(FieldVisitor& f) {
  f("listView", listView);
  f("playerNameInputField", playerNameInputField);
  f("searchButton", searchButton);
  f("noItemText", noItemText);
}

void SearchPlayerPanel::OnCreate() {
  searchButton->onClick.Add(this, [this] { WhileBusy(*this, Search()); });
}

void SearchPlayerPanel::OnStart() {
  noItemText->SetText(TextOf(TextUIFollow::SEARCH_MODE_PREFIX_SEARCH));
  listView->SetRows({});
}

Task<> SearchPlayerPanel::Search() {
  const std::string playerName = playerNameInputField->Text();
  if (WordCheck::IsBlank(playerName)) {
    co_await DialogHelper::ShowInformationDialog(TextOf(TextUIFollow::NEED_PLAYER_NAME), UI::Canvas::Modal);
    co_return;
  }
  // The name is copied, so later pages belong to the same search even if the field is edited
  // meanwhile.
  co_await listView->LoadFrom([playerName](const auto& held, int wanted) {
    return OnSuccess(
        RelationshipService::SearchPlayer(
            playerName, {.offset = int(held.size()), .limit = wanted, .sort = ::enm::PLAYER_SORT_PLAYER_NAME}),
        [](RelationshipService::Page page) { return page.players; });
  });
  // Replaces the hint on how to search after each load that doesn't throw, whether or not somebody
  // was found, as it is seen only in place of the players.
  noItemText->SetText(TextOf(TextUIFollow::PLAYER_NAME_SEARCH_FAILED_PLAYER_NOT_FOUND));
}

}  // namespace Qel
