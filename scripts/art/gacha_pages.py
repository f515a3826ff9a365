#!/usr/bin/env python3
"""Writes the web page with the rules and odds of the gachas, in both languages, from the tables that the draws use."""
import html

from gang_pages import TABLES, table

PAGE = TABLES.parent / "served/web/gacha_policy"
CARDS, GANGS, COSTUMES = range(3)
FREE, CREDITS, TICKETS, DOLLARS = 1, 3, 4, 5
RARITIES = ("N", "R", "SR", "UR")

WORDS = {
    "us": {
        "title": "Rules & Odds", "free": "free", "credits": "{} GC", "tickets": "{} x {}", "dollars": "${}",
        "draws": "Every Bullet, gang and outfit is drawn at random. Earlier pulls don't change the odds of Bullets.",
        "rarity": "All", "each": "{}+",
        "rank": "The first line of each table shows the odds of a rarity, and the lines below those of each single Bullet in it. "
                "They depend on your best battle rank: the higher it is, the more Bullets you can pull.",
        "bonus": "For every {} Bullets from \"{}\" you get 1 x {}.",
        "surplus": "A copy that no limit break needs any more brings dollars: {}.",
        "lists": "All Bullets", "from": "From {}",
        "gangs": "Gangs", "gang": "Each of these {} gangs has the same odds, {}:",
        "known": "If you already have the gang, you get ${}.",
        "new": "\"{}\" always brings a gang that you don't have. Each of those is equally likely.",
        "costumes": "Costumes",
        "costume": "You get an outfit for one of your gangs that you don't have yet. Each of those is equally likely.",
        "all": "If you have them all, each is equally likely, and ${} come with it.",
    },
    "jp": {
        "title": "ガチャのルールと提供割合", "free": "無料", "credits": "{}GC", "tickets": "{1}{0}枚", "dollars": "＄{}",
        "draws": "ガチャの結果は、毎回抽選で決まります。バレットの提供割合は、それまでの結果に影響されません。",
        "rarity": "全体", "each": "{}～",
        "rank": "表の1行目はレアリティ全体の確率、2行目からはその中のバレット1種ごとの確率です。"
                "最高バトルランクが上がるほど、引けるバレットの種類が増えます。",
        "bonus": "「{1}」でバレットを{0}発引くたびに、{2}が1枚もらえます。",
        "surplus": "限界突破に必要な数を超えたバレットは、1発ごとにドルになります（{}）。",
        "lists": "バレット一覧", "from": "{}から",
        "gangs": "ギャング", "gang": "次の{}人のギャングは、どれも同じ確率（{}）です。",
        "known": "すでに仲間のギャングが出たときは、＄{}がもらえます。",
        "new": "「{}」では、まだ仲間でないギャングが必ず出ます。確率はどれも同じです。",
        "costumes": "衣装",
        "costume": "仲間のギャングの、まだ持っていない衣装が出ます。確率はどれも同じです。",
        "all": "すべて持っているときは、どれかが同じ確率で出て、＄{}がもらえます。",
    },
}


def percent(share):
    return f"{share:.3f}".rstrip("0").rstrip(".") + "%" if share else "-"


def row(*cells, tag="td"):
    return "<tr>" + "".join(f"<{tag}>{html.escape(str(cell))}</{tag}>" for cell in cells) + "</tr>"


def paragraph(text):
    return f"<p>{html.escape(text)}</p>"


class Page:
    def __init__(self, language):
        self.words = WORDS[language]
        self.texts = {key: text for name in ("Account", "Bullet", "Gang", "Server", "Ticket")
                      for key, text in table(f"Text{name}_{language}").items()}
        self.comma = "、" if language == "jp" else ", "
        self.cards, self.pools = table("BulletData"), {pool["id"]: pool for pool in table("CardPool")}
        self.gachas = table("GachaLineup")
        self.ranks = sorted({card["unlockRank"] for card in self.cards})
        # For a card too many, by rarity, for a known gang, and for a known costume.
        values = next(values for values in table("ParamAll") if values["name"] == "GACHA_01")
        self.bonus = [f"{values[f'param0{i}']:,}" for i in range(1, 7)]

    def say(self, key, *values):
        return self.words[key].format(*values)

    def price(self, payment, amount, ticket):
        if payment == TICKETS:
            return self.say("tickets", amount, self.texts[f"TICKET_{ticket}_NAME"])
        return self.say({FREE: "free", CREDITS: "credits", DOLLARS: "dollars"}[payment], f"{amount:,}")

    def buttons(self, gacha):
        """What stands on the gacha's buttons, and their prices."""
        names = []
        for keys in (("leftTitle", "leftNumber", "leftPrice"), ("title", "number", "price")):
            title, number, price = (gacha.get(key, 0) for key in keys)
            if number:
                price = self.price(gacha["payment"], price, gacha.get("ticketId"))
                names.append(f"{self.texts[title].replace('{play1Num}', str(number))} ({price})")
        return self.comma.join(names)

    def odds(self, pool):
        chances = [pool[rarity.lower()] for rarity in RARITIES]
        shown = [rarity for rarity, chance in enumerate(chances) if chance]
        lines = [row("", *(RARITIES[rarity] for rarity in shown), tag="th"),
                 row(self.words["rarity"], *(percent(chances[rarity]) for rarity in shown))]
        last = None
        for rank in self.ranks:
            open_cards = [card["rarity"] for card in self.cards if card["unlockRank"] <= rank]
            numbers = [open_cards.count(rarity) for rarity in shown]
            assert all(numbers), "the odds of a rarity without cards would go to the others"
            if numbers != last:
                lines.append(row(self.say("each", self.texts[f"RANK_{rank}"]),
                                 *(percent(chances[rarity] / number) for rarity, number in zip(shown, numbers))))
            last = numbers
        return ["<table>", *lines, "</table>"]

    def bullets(self):
        parts = [paragraph(self.words["rank"])]
        gachas = [gacha for gacha in self.gachas if gacha["kind"] == CARDS]
        for pool in dict.fromkeys(gacha["pool"] for gacha in gachas):
            names = self.comma.join(self.buttons(gacha) for gacha in gachas if gacha["pool"] == pool)
            parts += [f"<h2>{html.escape(names)}</h2>", *self.odds(self.pools[pool])]
        for gacha in gachas:
            if draws := gacha.get("bonusDraws"):
                ticket = self.texts[f"TICKET_{gacha['bonusTicketId']}_NAME"]
                parts.append(paragraph(self.say("bonus", draws, self.buttons(gacha), ticket)))
        dollars = self.comma.join(f"{rarity} {self.say('dollars', self.bonus[i])}" for i, rarity in enumerate(RARITIES))
        return [*parts, paragraph(self.say("surplus", dollars))]

    def lists(self):
        parts = [f"<h2>{self.words['lists']}</h2>"]
        for rarity, letters in enumerate(RARITIES):
            parts += ["<table>", row(letters, "", tag="th")]
            for rank in self.ranks:
                names = [self.texts[card["name"]] for card in self.cards
                         if (card["rarity"], card["unlockRank"]) == (rarity, rank)]
                if names:
                    parts.append(row(self.say("from", self.texts[f"RANK_{rank}"]), self.comma.join(names)))
            parts.append("</table>")
        return parts

    def gangs(self):
        names = [self.texts[gang["name"]] for gang in table("GangData")]
        firsts = [self.texts[gacha["title"]] for gacha in self.gachas if gacha["kind"] == GANGS and gacha.get("onlyNew")]
        return [f"<h2>{self.words['gangs']}</h2>", paragraph(self.say("gang", len(names), percent(100 / len(names)))),
                paragraph(self.comma.join(names)), paragraph(self.say("known", self.bonus[4])),
                *(paragraph(self.say("new", first)) for first in firsts)]

    def costumes(self):
        return [f"<h2>{self.words['costumes']}</h2>", paragraph(self.words["costume"]),
                paragraph(self.say("all", self.bonus[5]))]

    def write(self, path):
        title = html.escape(self.words["title"])
        head = ["<!DOCTYPE html>", f'<meta charset="utf-8"><title>{title}</title>', f"<h1>{title}</h1>", paragraph(self.words["draws"])]
        path.write_text("\n".join([*head, *self.bullets(), *self.gangs(), *self.costumes(), *self.lists(), ""]))


if __name__ == "__main__":
    Page("jp").write(PAGE)
    Page("us").write(PAGE.with_name("gacha_policy_us"))
