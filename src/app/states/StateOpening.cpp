/*
 * Plays the opening movie for the user whose id is stored in the preferences, then goes to the
 * home. Run removes the stored id before PlayMovie starts, and catches its failures, so the home
 * follows with or without a film.
 */
#include "app/states/StateOpening.h"

#include "audio/SoundManager.h"
#include "engine/base/Log.h"
#include "engine/storage/Preferences.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/platform/UIOPMovie.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

constexpr std::string_view DueKey = "OpeningDueForUser";
constexpr float MusicFadeSeconds = 0.25f;
constexpr float UncoverSeconds = 0.1f;

}  // namespace

// There is one key for all users, so marking a second user replaces the first.
void StateOpening::MarkDue(int64_t userId) {
  Preferences::I()->SetInteger(DueKey, userId);
  Preferences::I()->Save().Ignore();
}

// Zero is excluded, so that a user id that isn't set can't match a stored or default 0.
bool StateOpening::IsDue(int64_t userId) { return userId != 0 && Preferences::I()->GetInteger(DueKey) == userId; }

void StateOpening::OnStart() { Begin(Run()); }

Task<> StateOpening::Run() {
  // First, so that a film which brings the program down does so only once.
  Preferences::I()->Remove(DueKey);
  Preferences::I()->Save().Ignore();
  try {
    co_await PlayMovie();
  } catch (const std::exception& error) {
    Log::Warning("the opening movie is left out: {}", error.what());
  }
  // The film may have been uncovered, so the cover is closed again before the state changes.
  co_await UIManager::I()->uiTransitionFade->BeginAsync({});
  SwitchTo<StateHomeOnline>({.bootMode = HomeBootMode::MainMenu});
}

Task<> StateOpening::PlayMovie() {
  // Loaded first and with exceptions on: if the texts fail, the movie is skipped before its view
  // is added or the music stops.
  co_await MasterDataHelper::I()->Load({ParamTextCatalog::I()->GetIParam(TextType::TextTutorial)}, {.throws = true});
  const auto movie = co_await UIManager::I()->AddAsync<UIOPMovie>(UI::Canvas::System, UIOPMovie::Path, this);
  movie->object->SetSiblingIndex(0);  // below the cover and the loading screen: it is black until the film has come
  SoundManager::I()->StopBgm(SoundManager::BgmSlot::Main1, MusicFadeSeconds);
  const bool isPrepared = co_await movie->Setup();
  // Returns with the cover still closed. Run goes on to the home, without the warning that an
  // exception would log.
  if (!isPrepared) co_return;
  UIManager::I()->uiTransitionFade->End(UncoverSeconds);
  co_await movie->Play();
}

}  // namespace Qel
