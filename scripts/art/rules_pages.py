#!/usr/bin/env python3
"""Writes the web page with the rules of a match, in both languages. The cash that earns a place comes from the ranks' table."""
from gacha_pages import paragraph, row
from gang_pages import TABLES, table

PAGE = TABLES.parent / "served/web/rules"

WORDS = {
    "us": {
        "title": "Help", "dollars": "${:,}",
        "match": "You and your team ride into the city on a bus. Jump off, shoot ATMs open, and pick up the cash. Rivals carry cash too: "
                 "knock them out and take it. Nobody comes back after a knock-out. Whoever holds the most after three minutes wins.",
        "place": "Hold enough cash once, and you have earned a place, even if you lose it again. At {} it takes {}. "
                 "With less you get no place (\"--\"), and no points.",
        "life": "One hit never takes both parts of a life bar. Your life comes back while nobody hits you, and sooner behind cover.",
        "guide": "Controls", "sums": "Cash for a Place",
    },
    "jp": {
        "title": "ヘルプ", "dollars": "＄{:,}",
        "match": "チームでバスに乗って街へ向かいます。バスを降りたらATMを撃って開け、現金を拾いましょう。敵も現金を持っています。"
                 "倒して奪い取りましょう。倒されると復帰できません。3分後に一番多く持っている人の勝ちです。",
        "place": "必要な金額を一度でも集めれば、後で失っても順位がつきます。必要な金額は、{}では{}です。"
                 "届かなければ順位は「--」となり、バトルポイントももらえません。",
        "life": "一度の攻撃で、2つに分かれたライフゲージの両方がなくなることはありません。攻撃を受けずにいるとライフは回復し、物陰ではさらに早く回復します。",
        "guide": "操作方法", "sums": "順位に必要な金額",
    },
}


def write(language, suffix):
    words, names = WORDS[language], table(f"TextAccount_{language}")
    sums = [(names[rank["title"]], words["dollars"].format(rank["ratingTargetDollar"])) for rank in table("BattleRank")]
    PAGE.with_name(f"rules{suffix}").write_text("\n".join([
        "<!DOCTYPE html>", f'<meta charset="utf-8"><title>{words["title"]}</title>', f"<h1>{words['title']}</h1>",
        paragraph(words["match"]), paragraph(words["place"].format(*sums[0])), paragraph(words["life"]),
        f'<p><a href="guide{suffix}">{words["guide"]}</a></p>',
        f"<h2>{words['sums']}</h2>", "<table>", *(row(*each) for each in sums), "</table>", ""]))


if __name__ == "__main__":
    write("jp", "")
    write("us", "_us")
