/*
 * Holds texts that are compiled into the program, in two tables of the same shape. GetText picks a
 * row by the position of its id, Translated finds one by its Japanese wording, and both leave the
 * choice of the column to TextIn. The GetText that is given a language doesn't ask MasterConfig
 * for one.
 */
#include "online/masterdata/texts/SystemTextMaster.h"

#include <iterator>

#include "online/masterdata/MasterConfig.h"

namespace Qel::SystemTextMaster {
namespace {

struct Entry {
  std::string_view japanese;  // also for every language that has no text of its own
  std::string_view english;
  // Works because `japanese` is declared first: members are initialized in the order of their
  // declaration. An entry with two strings, such as the maintenance message, is therefore shown in
  // Japanese to players who chose Chinese.
  std::string_view simplifiedChinese = japanese;
  std::string_view traditionalChinese = japanese;
};

// In the order of SystemTextId.
constexpr Entry Entries[] = {
    {"エラー", "Error", "错误", "錯誤"},
    {"リトライ", "Retry", "重试", "重試"},
    {"OK", "OK", "确定", "OK"},
    {"キャンセル", "Cancel", "取消", "取消"},
    {"閉じる", "Close", "关闭", "關閉"},
    {"エラーコード：{0}", "Error code: {0}", "错误代码：{0}", "錯誤代碼：{0}"},
    {"接続に失敗しました", "The connection failed", "连接失败", "連線失敗"},
    {"接続がタイムアウトしました", "The connection timed out", "连接超时", "連線逾時"},
    {"エラーが発生しました", "An error has occurred", "发生错误", "發生錯誤"},
    {"通信", "Connection", "通信", "連線"},
    {"ただいまメンテナンスを行っています\nしばらく時間を開けてからお試しください",
     "The game is under maintenance.\nPlease try again later."},
    {"データ復旧の\nお問い合わせ", "Ask for\ndata recovery"},
};

// The translations of messages that callers write in Japanese.
constexpr Entry Messages[] = {
    {"アプリケーションを終了しますか？", "Quit the game?"},
    {"終了", "Quit"},
    {"キャンセル", "Cancel"},
    {"ショップを開けませんでした。", "The shop can't be opened."},
    {"コピーしました", "Copied"},
    {"報告しました", "Your report has been sent."},
    {"サーバと接続していないため報告できません", "You can't send a report without a connection to the server."},
    {"バトルに参加できません\nホーム画面に戻ります", "You can't join this battle.\nReturning to the home screen."},
    {"バトル開始がキャンセルされました", "The battle was cancelled."},
    {"バトル開始に失敗しました", "The battle couldn't start."},
    {"バトル開始がタイムアウトしました", "The battle took too long to start."},
    {"バトル開始を受け取れませんでした[{}秒]", "The battle didn't start within {} seconds."},
    {"がバトルに招待しています\n\n", " invites you to a battle.\n\n"},
};

std::string_view TextIn(ParamLanguage language, const Entry& entry) {
  switch (language) {
    case ParamLanguage::US: return entry.english;
    case ParamLanguage::CN_S: return entry.simplifiedChinese;
    case ParamLanguage::CN_T: return entry.traditionalChinese;
    // JP and KR both end here, as Entry has no Korean column.
    default: return entry.japanese;
  }
}

}  // namespace

// The whole text is compared, line breaks included, so a change to a caller's wording must be made
// in Messages too. A pattern has to be looked up before its {} is filled in, or it won't be found.
// No row has Chinese, so only US gets a different text.
std::string Translated(std::string_view japanese) {
  const Entry* message = std::ranges::find(Messages, japanese, &Entry::japanese);
  return std::string(message == std::end(Messages) ? japanese : TextIn(MasterConfig::Language(), *message));
}

std::string_view GetText(SystemTextId id) { return GetText(id, MasterConfig::Language()); }

std::string_view GetText(SystemTextId id, ParamLanguage language) {
  const auto index = static_cast<size_t>(id);
  // Rows are matched by position alone: Cancel is 3 and takes the fourth row. An id added in the
  // middle of the enum needs its row at the same place, or the later texts shift. A negative id
  // becomes a huge index in the cast and gets the placeholder too.
  return index < std::size(Entries) ? TextIn(language, Entries[index]) : "SYSTEM_TEXT_NOT_EXISTS";
}

}  // namespace Qel::SystemTextMaster
