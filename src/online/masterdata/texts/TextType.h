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
};

constexpr int TextTypeCount = static_cast<int>(TextType::TextUIVaultUnlockBoostDialog) + 1;

}  // namespace Qel
