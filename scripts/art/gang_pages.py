#!/usr/bin/env python3
"""Writes the web page that introduces each gang, in both languages."""
import html
import json
import re
import shutil

from interface_pictures import CONTENT

TABLES, WEB = CONTENT / "masterdata", CONTENT / "served/web/gang"
WANTED = CONTENT / "served/default/UI/WantedBgAndCh"
HEADINGS = {"jp": ("スペシャルスキル", "ギャングアクション"), "us": ("Special Skill", "Gang Action")}


def table(name):
    """Our tables may have comment lines, and a comma after the last row."""
    text = re.sub(r"^\s*//.*$", "", (TABLES / f"{name}.json").read_text(), flags=re.M)
    return json.loads(re.sub(r",(\s*[\]}])", r"\1", text))


def page(gang, texts, headings, picture):
    def told(key):
        return html.escape(texts[key])

    parts = [f"<h1>{told(gang['name'])}</h1>", f'<img src="{picture}">', f"<p>{told(gang['description'])}</p>"]
    for heading, key in zip(headings, (f"GANG_SKILL_{gang['skillId']}", f"GANG_ACTION_{gang['actionId']}")):
        parts += [f"<h2>{heading}: {told(key + '_NAME')}</h2>", f"<p>{told(key + '_DESCRIPTION')}</p>"]
    return "\n".join(["<!DOCTYPE html>", f'<meta charset="utf-8"><title>{told(gang["name"])}</title>', *parts, ""])


if __name__ == "__main__":
    WEB.mkdir(exist_ok=True)
    for each in table("GangData"):
        shutil.copyfile(WANTED / f"ui_WantedBgAndCh_{each['id']:03}.png", WEB / f"{each['id']:03}.png")
        for language, suffix in (("jp", ""), ("us", "_us")):
            (WEB / f"{each['id']:03}_{each['nameElement']}{suffix}").write_text(
                page(each, table(f"TextGang_{language}"), HEADINGS[language], f"{each['id']:03}.png"))
