"""What the gangs, the announcer and the drones say.

espeak-ng speaks the kana, and throat.py replaces its flat voice. Use no kanji: espeak-ng drops them without a warning.
"""

import collections
import subprocess
import unicodedata

import numpy as np

from . import dsp, throat
from .levels import ANNOUNCEMENT, CALL, CHATTER, CRY, GRUNT

RATE = 22050  # of espeak-ng, and of the files

# `variant` and `speed` are espeak-ng's. `pitch` runs from 0 to 100 within the range of a man's or a woman's voice.
# `size` above 1 makes the throat smaller. `metal` is a ring modulator's frequency. `manner` picks the wording.
Speaker = collections.namedtuple("Speaker", "variant pitch speed size drive manner metal", defaults=(0, 0))
BRIGHT, ROUGH, COOL, NOBLE = range(4)

# The speaker, and the gang's own words for: gang action, special skill, start, a kill, the win.
GANGS = {
    "ch_001_gl": (Speaker("f3", 68, 200, 1.1, 2, BRIGHT), "びりびりだよ", "ふるすろっとる", "はでにいこう", "しびれたでしょ", "やっぱりあたしてんさい"),
    "ch_002_ds": (Speaker("m1", 22, 185, 0.86, 4, ROUGH), "ぶっとべ", "えんじんぜんかい", "おれについてこい", "すくらっぷだ", "ちからこそすべてだ"),
    "ch_003_an": (Speaker("m3", 42, 175, 1.02, 1.3, COOL), "こっちだ", "のみこまれろ", "しごとのじかんだ", "めいちゅう", "けいさんどおりだ"),
    "ch_004_cb": (Speaker("m2", 66, 180, 1.08, 1.6, NOBLE), "はじけよ", "ひかりあれ", "いざまいる", "ずがたかい", "よのてんかである"),
    "ch_005_sg": (Speaker("f2", 72, 205, 1.08, 1.6, BRIGHT), "いっせん", "おうぎ、みだれざくら", "いざ、しょうぶ", "きりすてごめん", "これにていっけんらくちゃく"),
    "ch_006_fh": (Speaker("f4", 78, 210, 1.18, 1.5, BRIGHT, 70), "さがしておいで", "ぜんぶいただき", "ろぐいん", "げーむおーばー", "はっきんぐかんりょう"),
    "ch_007_mr": (Speaker("f1", 44, 185, 1, 2.5, NOBLE), "ふぁいあ", "こうくうしえん、かいし", "さくせんかいし", "もくひょうげきは", "にんむかんりょう"),
    "ch_008_pm": (Speaker("m4", 38, 185, 0.96, 2.5, ROUGH), "たいほする", "ここはとおさん", "せいぎしっこう", "ゆうざいだ", "せいぎはかつ"),
    "ch_009_nt": (Speaker("m7", 56, 205, 0.98, 4.5, ROUGH), "もえあがれ", "だいえんじょうだ", "あつくなってきた", "まるこげだ", "さいこうにほっとだぜ"),
    "ch_010_nm": (Speaker("m6", 18, 160, 0.92, 1.5, COOL, 33), "つかまえろ", "ひらけ、じごくのもん", "けいやくのときだ", "ねむれ", "だいしょうはいただいた"),
    "ch_011_em": (Speaker("f5", 52, 180, 1.03, 1.4, NOBLE), "ばりあ、てんかい", "さいだいしゅつりょく", "しょうだんかいし", "まいどあり", "いいとりひきでした"),
    "ch_012_vl": (Speaker("f2", 34, 190, 0.96, 3.5, ROUGH), "ふきとべ", "しびれさせてやる", "とばしていくぜ", "おそいんだよ", "だれもおいつけないぜ"),
    "ch_501_dn": (Speaker("m5", 34, 180, 0.95, 2.2, COOL), "おどろうか", "ほんきをみせてやる", "かりのはじまりだ", "しょうきんはもらう", "わるくないしごとだ"),
}
ANNOUNCER = Speaker("f3", 58, 180, 1.04, 2)
DRONE = Speaker("m3", 80, 190, 1.25, 2, metal=140)

# group: (kind, lines). Spaces part the lines; slashes part one line's wordings, for the four manners in their order.
# A line in braces is one of the gang's own.
BATTLE_GROUPS = {
    "Melee_Attack": (GRUNT, "やあ/おら/ふん/はあ えい/どりゃ/しゅ/せい"),
    "Reload": (GRUNT, "りろーど ちょっとまって/たまぎれだ/そうてん/ほきゅうします"),
    "Aim_Start": (GRUNT, "みつけた/いたな/みえた/そこね"),
    "Aim_Charge_Fire": (CALL, "いっけー/くらえー/おわりだ/うけなさい"),
    "Aim_Fire": (GRUNT, "それ/おらおら/そこだ/はあ"),
    "Idle_HpLow": (CALL, "やばいかも/くそ、やるな/まずいな/いけない"),
    "Idle_Recovery": (CALL, "ふっかつ/まだいける/もんだいない/もうだいじょうぶ"),
    "Dash_Get_Over": (GRUNT, "ほい/おう/ふ/は"),
    "Dash_Craw": (GRUNT, "すいー/うお/しゅ/それ"),
    "Dash_Climb": (GRUNT, "よいしょ/ふんぬ/く/えい"),
    "Dash_Jump00_End": (GRUNT, "ひゃほー/うおー/は/とう"),
    "Action_Loop": (CALL, "いくよー/うおおお/まだだ/いきます"),
    "Action_Fire_Start": (CALL, "せーの/いくぞ/いまだ/いまです"),
    "Action_Fire": (CALL, "{action}"),
    "Action_Cancel": (GRUNT, "やめた/ちぇ/まて/やめます"),
    "Skill_Start": (CRY, "{skill}"),
    "Skill_Fire": (CRY, "いっけー/くらいやがれ/きえろ/かくご"),
    "Skill_End": (CALL, "どうだ/みたか/おわった/いかが"),
    "Skill_Cancel": (CALL, "あれー/なんだと/はずしたか/そんな"),
    "Dodge": (GRUNT, "おっと ほ/あまい/ふ/は"),
    "Get_Over": (GRUNT, "よ"),
    "Landing": (GRUNT, "と/ぬん/ふ/ふう"),
    "Knockback": (CALL, "きゃ/ぐあ/く/ああ いた/うお/う/くう"),
    "Dying": (CRY, "たすけてー/てをかせ/しくじった/たすけを"),
    "Dead": (CRY, "うわあああ/ぐわあああ/ここまでか/むねん"),
    "Rescue": (CALL, "しっかり/おきろ/たて/いまたすけます"),
    "Dying00_Rescue": (CRY, "ありがと/たすかったぜ/かりができた/かんしゃします"),
    "Dying00_SelfHelp": (CRY, "まだまだー/まだおわらん/まだだ/まけません"),
    "Knockdown": (CALL, "きゃあー/ぐはあ/ぐう/あうー"),
    "Kill": (CRY, "{kill} やったね/どうだ/つぎだ/おそまつ"),
    "Get_Money": (GRUNT, "いただき らっきー/かねだ/もらう/けっこう"),
    "Lost_Money": (CALL, "おかねがー/かねをかえせ/おとしたか/なんてこと"),
    "Get_FirstRank": (CRY, "いちばんだ/とっぷだぜ/ちょうてんだ/とうぜんです"),
    "Fall_FirstRank": (CRY, "ぬかれたー/ぬかれたか/とりかえす/ゆるしません"),
    "Game_Start": (CRY, "{start}"),
    "Game_Win": (CRY, "{win}"),
    "Bullet_Change_Attack": (CALL, "ぱわーあっぷ"),
    "Bullet_Change_Defense": (CALL, "がーど"),
    "Bullet_Change_Support": (CALL, "さぽーと"),
    "Bullet_Change_Recovery": (CALL, "かいふく"),
    "Bullet_Change_Jamming": (CALL, "じゃみんぐ"),
}
# The files that the player's code asks for by name.
BATTLE_FILES = {
    "skill_charge_end00": "じゅんびおっけー/いつでもいけるぜ/じゅんびかんりょう/ととのいました",
    "get_money00_01": "いいかんじ/わるくねえ/まずまずだ/じゅんちょう",
    "get_money00_02": "もっともっと/まだたりねえ/つづけよう/まだまだ",
    "get_money00_03": "おおもうけ",
    "get_money00_04": "とまらないよ/とまらねえ/じょうできだ/すばらしい",
    "get_money00_05": "みりおねあ",
}
HOME_GROUPS = {
    "Home_Start": (CALL, "おかえり/よう/きたか/ごきげんよう"),
    "Menu_Selected": (CALL, "まかせて/まかせろ/りょうかい/おまかせを"),
    "Menu_Barett_Gacha": (CALL, "なにがでるかな"),
    "Menu_Barett_Gacha_Result_N": (CALL, "まあまあ"),
    "Menu_Barett_Gacha_Result_R": (CALL, "いいね"),
    "Menu_Barett_Gacha_Result_SR": (CALL, "あたり"),
    "Menu_Barett_Gacha_Result_UR": (CALL, "おおあたりー"),
    "Menu_Gang_Gacha_Result": (CALL, "よろしくね/よろしくな/よろしく/おみしりおきを"),
    "Menu_Costume_Gacha_Result": (CALL, "にあう"),
    "Menu_Spare_Costumes": (CALL, "いめちぇん"),
    "Menu_Level_Up": (CALL, "れべるあっぷ"),
    "Menu_Rank_Up": (CALL, "らんくあっぷ"),
    "Menu_Rank_Down": (CALL, "つぎこそ"),
    "Menu_Inbox": (CALL, "おとどけもの"),
    "Menu_Event": (CALL, "おまつりだ"),
}
ANNOUNCEMENTS = {
    "vo_gc001_game_start_01": "さあ、ばとる、すたーと",
    "vo_gc002_game_annihilated_01": "ちーむがぜんめつしたよ",
    "vo_gc003_game_target_damage_01": "たーげっとが、こうげきされているよ",
    "vo_gc003_team_down_01": "なかまがやられたよ",
    "vo_gc004_game_target_destroy_01": "たーげっとが、はかいされたよ",
    "vo_gc004_player_down_01": "やられちゃったね",
    "vo_gc006_timelimit_2m_01": "のこり、にふん",
    "vo_gc006_timelimit_2m_02_fx": "のこりにふん、たーげっとをねらえ",
    "vo_gc006_timelimit_1m_01": "のこり、いっぷん",
    "vo_gc006_timelimit_1m_02_fx": "のこりいっぷん、たーげっとをねらえ",
    "vo_gc006_timelimit_30s_01": "のこり、さんじゅうびょう",
    "vo_gc006_timelimit_30s_02_fx": "のこりさんじゅうびょう、いそいで",
    "vo_gc007_survivors_10team_01": "のこり、じゅっちーむ",
    "vo_gc007_survivors_5team_01": "のこり、ごちーむ",
    "vo_gc007_survivors_3team_01": "のこり、さんちーむ",
    "vo_gc007_survivors_2team_01": "のこり、にちーむ",
    "vo_gc007_survivors_1team_02": "さいごの、いっちーむだ",
}

# How a kind of line is spoken: the semitones above the speaker's own pitch, the height of the melody's arch in
# semitones, the seconds for which the last vowel is held, and the share of breath.
Delivery = collections.namedtuple("Delivery", "lift arch hold breath")
DELIVERIES = {
    GRUNT: Delivery(1, 4, 0, 0.6),
    CALL: Delivery(1, 5, 0.06, 0.35),
    CRY: Delivery(2.5, 6, 0.16, 0.4),
    ANNOUNCEMENT: Delivery(0, 4.5, 0.06, 0.25),
    CHATTER: Delivery(2, 0, 0, 0),  # a drone should sound like a machine
}

Line = collections.namedtuple("Line", "path kind speaker text group", defaults=(None,))


def gang_lines(gang):
    speaker, *own = GANGS[gang]
    own = dict(zip(("action", "skill", "start", "kill", "win"), own))

    def line(place, name, kind, wordings, group=None):
        choices = wordings.split("/")
        text = choices[speaker.manner % len(choices)].format(**own)
        return Line(f"Sound/VOICE/Actors/{gang}_{place}/{gang}01_{name}", kind, speaker, text, group)

    lines = [line(place, f"{group.lower()}{index:02}", kind, wordings, group)
             for place, groups in (("battle", BATTLE_GROUPS), ("home", HOME_GROUPS))
             for group, (kind, texts) in groups.items() for index, wordings in enumerate(texts.split())]
    return lines + [line("battle", name, CALL, wordings) for name, wordings in BATTLE_FILES.items()]


def common_lines():
    calls = [Line(f"Sound/VOICE/Battle/{name}", ANNOUNCEMENT, ANNOUNCER, text) for name, text in ANNOUNCEMENTS.items()]
    return calls + [Line("Sound/VOICE/Battle/vo_drone_talk_01", CHATTER, DRONE, "いじょうなし")]


def vowels(text):
    """One mouth shape for each beat of the kana."""
    shapes = []
    for kana in text:
        name = unicodedata.name(kana)
        if kana == "ー":
            shapes.append(shapes[-1])
        elif kana in "っん、":
            shapes.append("-")
        elif "SMALL" in name:
            shapes[-1] = name[-1].lower()
        else:
            shapes.append(name[-1].lower())
    return "".join(shapes)


def is_woman(speaker):
    return speaker.variant.startswith("f")


def melody_of(line):
    """A shout starts low, leaps up, sinks in steps and falls at its end. Loud beats are higher, and nothing is steady."""
    speaker, delivery = line.speaker, DELIVERIES[line.kind]
    base = 175 + 1.6 * speaker.pitch if is_woman(speaker) else 90 + 1.4 * speaker.pitch
    ending = dsp.uniform(-0.2, 0.3) if speaker.manner == BRIGHT else dsp.uniform(-0.9, -0.5)

    def melody(seconds, loudness):
        moments = dsp.times(seconds)
        peak = min(dsp.uniform(0.12, 0.2), 0.35 * seconds)
        arch = np.interp(moments, [0, peak, 0.6 * seconds, 0.8 * seconds, seconds], [-0.4, 1, 0.35, 0.6, ending])
        accents = 0.8 * (dsp.flutter(7, seconds) - 0.5) + 0.35 * (loudness - 0.6)
        jitter = 0.14 * (dsp.flutter(70, seconds) - 0.5)
        vibrato = 0.08 * dsp.sine(6, seconds) * (moments / seconds) ** 2
        return base * 2 ** ((delivery.lift + delivery.arch * (arch + accents + jitter + vibrato)) / 12)

    return melody


def speak(line):
    """At dsp.RATE. espeak-ng speaks at a middle pitch, where the mouth's resonances are easiest to measure."""
    speaker, delivery = line.speaker, DELIVERIES[line.kind]
    command = ["espeak-ng", "-v", f"ja+{speaker.variant}", "-p", "0" if is_woman(speaker) else "50",
               "-s", str(round(speaker.speed * 0.92)), "-z", "--stdout"]
    wav = subprocess.run([*command, line.text], check=True, capture_output=True).stdout
    speech = np.frombuffer(wav[44:], np.int16).astype(float)
    loud = np.flatnonzero(np.abs(speech) > 0.01 * np.abs(speech).max())
    mouth = throat.held(throat.measure(speech[loud[0]:loud[-1]], RATE), delivery.hold)
    voice = throat.voiced(mouth, melody_of(line), speaker.size * 1.05, delivery.breath)
    if speaker.metal:
        voice *= 0.65 + 0.35 * dsp.sine(speaker.metal, len(voice) / dsp.RATE)
    voice = dsp.driven(voice + 1.2 * dsp.resonant(voice, (2800,), 1.2), speaker.drive * 0.7)
    return dsp.room(dsp.faded(dsp.band(voice, 130, 7500), 0.003, 0.02), 0.22, 0.16)
