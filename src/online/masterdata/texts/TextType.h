#pragma once

namespace Qel {

// Each is a catalogue of its own, which has this name.
enum class TextType : int {
  TextAccount,
  TextBattle,
  TextBullet,
  TextChat,
  TextGang,
  TextNetworkError,
  TextNotification,
  TextPlatform,
  TextSns,
  TextStage,
  TextStaticLink,
  TextTicket,
  TextTips,
  TextTutorial,
  TextVault,
  TextUIBattle,
  TextUIBullet,
  TextUICommon,
  TextUICommunity,
  TextUICustomRoomIdInput,
  TextUIFollow,
  TextUIGacha,
  TextUIMission,
  TextUIPresent,
  TextUIShop,
  TextUITeam,
  TextUIVault,
  TextUIVaultResult,
  TextUIVaultUnlockBoostDialog,
  Count  // the last one; it is no type
};

constexpr int TextTypeCount = static_cast<int>(TextType::Count);

}  // namespace Qel
