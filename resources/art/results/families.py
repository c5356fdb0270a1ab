"""How a round has ended for the player: the banners, and the boards for a streak of wins and for a record.

The code writes a number over the upper part of a board, and sets `start` on its upper edge.
"""
import math

from drawing import ingot, reuse, save, title


def ribbon(width, height, paint, deep, fold="#2a0d08"):
    """A banner with folded ends."""
    return f"""<g filter="url(#soft)"><path d="M4,{height * .34} H70 V{height - 6} H4 L24,{height * .66} Z M{width - 4},{height * .34} H{width - 70} V{height - 6} H{width - 4} L{width - 24},{height * .66} Z" fill="url(#{deep})"/></g>
<path d="M40,{height - 18} L70,{height - 6} V{height - 18} Z M{width - 40},{height - 18} L{width - 70},{height - 6} V{height - 18} Z" fill="{fold}"/>
<g filter="url(#raised)"><path d="M40,6 H{width - 40} V{height - 18} H40 Z" fill="url(#{paint})"/></g>
<path d="M40,13 H{width - 40} M40,{height - 25} H{width - 40}" stroke="#ffe7b3" stroke-opacity=".8" stroke-width="2.500"/>"""


# The paints of a lost round: an evening in the rain.
RAINY = """<defs><linearGradient id="rainy" x2="0" y2="1"><stop stop-color="#86a3ad"/><stop offset=".5" stop-color="#5f7f8b"/><stop offset="1" stop-color="#456370"/></linearGradient>
<linearGradient id="rainy-deep" x2="0" y2="1"><stop stop-color="#35505c"/><stop offset="1" stop-color="#1f343e"/></linearGradient></defs>"""


def banner(name, width, text, won):
    """`won` is None for who has lost and pays nothing."""
    if won is None:
        drawing = ribbon(width, 116, "teal", "teal-deep", "#0b2b2a") + title(text, width / 2, 74, 62, "#fffaf0", "#124a45", "Noto Sans CJK SC")
    elif won:
        drawing = ribbon(width, 116, "red", "red-deep") + title(text, width / 2, 74, 62, "url(#gold-pale)", "#7a1d12", "Noto Sans CJK SC")
    else:
        drawing = RAINY + ribbon(width, 116, "rainy", "rainy-deep", "#101f27") + title(text, width / 2, 74, 62, "#f6faf8", "#2b444f", "Noto Sans CJK SC")
    save(name, width, 116, drawing)


def banners():
    """They hang below the pictures: their upper edge comes up to 22 above the lower edge of these."""
    for role, word in (("dizhu", "地主"), ("nongming", "农民")):
        banner(f"{role}_win", 460, f"{word}胜利", True)
        banner(f"{role}_lose", 460, f"{word}失败", False)
    banner("game_win", 400, "胜利", True)
    banner("game_lose", 400, "再接再厉", False)
    banner("game_even", 400, "保本", None)


def treasure():
    coins = ""
    for row, (count, y) in enumerate(((5, 118), (6, 146), (7, 174))):
        for i in range(count):
            x = 230 + (i - (count - 1) / 2) * 48
            coins += reuse("common/coin_big", x - 36, y - 30 + (i * 7 + row * 5) % 11, 0.74)
    glints = "".join(
        f'<path d="M0,-{r} Q2,-2 {r},0 Q2,2 0,{r} Q-2,2 -{r},0 Q-2,-2 0,-{r} Z" transform="translate({x},{y})"/>'
        for x, y, r in ((72, 70, 22), (396, 84, 26), (326, 28, 16), (136, 26, 18), (230, 18, 12))
    )
    save(
        "goodcoin",
        460,
        250,
        f"""<defs><radialGradient id="glow"><stop stop-color="#fff3c4" stop-opacity=".95"/><stop offset="1" stop-color="#ffd978" stop-opacity="0"/></radialGradient></defs>
<ellipse cx="230" cy="125" rx="228" ry="124" fill="url(#glow)"/>{ingot(230, 84, 1.15)}{ingot(132, 118, .9)}{ingot(328, 118, .9)}{coins}<g fill="#fffbe6">{glints}</g>""",
    )


def purse(is_empty=True):
    """Around the middle (0, 0): 140 wide and 122 high. It weeps when it is empty; else coins look out of it."""
    tassels = "".join(
        f'<g transform="translate(32,-18) rotate({turn})"><path d="M0,0 V22" stroke="#a8691c" stroke-width="4"/><path d="M-4.500,20 H4.500 L7,36 H-7 Z" fill="url(#gold)" stroke="#8d5312"/></g>'
        for turn in (-30, -56)
    )
    opening = """<ellipse cy="-56" rx="45" ry="11" fill="#ef9478" stroke="#7d1f1a" stroke-width="1.500"/><ellipse cy="-54.500" rx="36" ry="6.500" fill="#3c0d0a"/>"""
    neck = '<path d="M-44,-58 Q-38,-34 -32,-20 H32 Q38,-34 44,-58 Z" fill="url(#red)" stroke="#7d1f1a" stroke-width="1.500"/>'
    if is_empty:
        top = neck + opening
        mood = """<path d="M-33,12 Q-24,21 -15,12 M15,12 Q24,21 33,12 M-11,37 Q0,26 11,37"/></g>
<path d="M-25,21 q8,12 0,16 q-8,-4 0,-16 Z" fill="#bfeaff" stroke="#3f9ac6" stroke-width="1.300"/>"""
    else:
        coins = "".join(reuse("common/coin_big", x - 24, y - 24, 0.5) for x, y in ((0, -74), (-18, -64), (19, -63)))
        top = opening + coins + neck.replace("H32 Q38,-34 44,-58 Z", "H32 Q38,-34 44,-58 Q0,-38 -44,-58 Z")
        mood = '<path d="M-33,15 Q-24,7 -15,15 M15,15 Q24,7 33,15 M-12,29 Q0,40 12,29"/></g>'
    return f"""<g filter="url(#raised)"><path d="M-34,-20 C-62,-8 -78,26 -66,46 C-58,60 -30,58 0,58 C30,58 58,60 66,46 C78,26 62,-8 34,-20 Z" fill="url(#red)"/></g>
<path d="M-66,46 C-58,60 -30,58 0,58 C30,58 58,60 66,46 Q69,40 69,32 Q50,46 0,46 Q-50,46 -69,32 Q-69,40 -66,46 Z" fill="#6b1712" opacity=".35"/>
<path d="M-24,-14 Q-40,0 -46,18 M24,-14 Q38,-2 44,12 M-8,-14 Q-10,-8 -14,-3 M9,-14 Q11,-8 14,-3" fill="none" stroke="#7d1f1a" stroke-opacity=".6" stroke-width="3" stroke-linecap="round"/>
{top}
<path d="M-24,-44 Q-22,-32 -18,-24 M0,-42 V-24 M24,-44 Q22,-32 18,-24" fill="none" stroke="#7d1f1a" stroke-opacity=".6" stroke-width="3" stroke-linecap="round"/>
<g filter="url(#raised)"><rect x="-39" y="-27" width="78" height="13" rx="6.500" fill="url(#gold)"/></g>{tassels}<circle cx="32" cy="-19" r="8" fill="url(#gold)" stroke="#8d5312" stroke-width="1.500"/>
<g fill="none" stroke="#3c0d0a" stroke-width="5.500" stroke-linecap="round">{mood}"""


def cloud():
    """Three tones of one cloud, 236 wide, its flat foot at y = 0."""
    return """<defs><linearGradient id="far" x2="0" y2="1"><stop stop-color="#f2f7f6"/><stop offset="1" stop-color="#b9cdd2"/></linearGradient>
<linearGradient id="mid" x2="0" y2="1"><stop stop-color="#c5d6da"/><stop offset="1" stop-color="#86a2ac"/></linearGradient>
<linearGradient id="near" x2="0" y2="1"><stop stop-color="#93adb6"/><stop offset="1" stop-color="#56747f"/></linearGradient></defs>
<g filter="url(#raised)"><path d="M-88,-6 C-116,-6 -116,-42 -86,-42 C-84,-66 -52,-72 -40,-56 C-30,-88 26,-90 36,-56 C54,-70 84,-58 82,-38 C112,-40 114,-6 88,-6 Z" fill="url(#far)"/></g>
<path d="M-92,-2 C-112,-6 -106,-32 -82,-28 C-76,-48 -46,-48 -38,-34 C-24,-58 18,-56 26,-32 C44,-44 68,-36 68,-22 C96,-28 108,-6 92,-2 Z" fill="url(#mid)"/>
<path d="M-98,0 C-114,-2 -108,-22 -88,-18 C-78,-32 -52,-30 -46,-18 C-28,-36 2,-32 8,-16 C24,-26 46,-24 52,-12 C70,-22 108,-18 104,-4 Q102,0 98,0 Z" fill="url(#near)"/>"""


def bad_luck():
    drops = ((138, 108, 16), (128, 146, 20), (150, 176, 14), (166, 118, 20), (112, 186, 14), (296, 116, 18), (318, 104, 16), (334, 140, 20), (308, 160, 16), (344, 182, 14), (186, 104, 12), (276, 102, 12))
    rain = "".join(f'<path d="M{x},{y} l{-length * 0.22:.1f},{length}"/>' for x, y, length in drops)
    save(
        "lose_coin",
        460,
        250,
        f"""<defs><radialGradient id="mist"><stop stop-color="#e9f6f6" stop-opacity=".8"/><stop offset="1" stop-color="#cfe6ea" stop-opacity="0"/></radialGradient></defs>
<ellipse cx="230" cy="125" rx="190" ry="118" fill="url(#mist)"/><ellipse cx="230" cy="217" rx="92" ry="9" fill="#1d4a55" opacity=".3"/>
<g stroke="#3f86a6" stroke-width="3.500" stroke-linecap="round">{rain}</g><g transform="translate(230,100)">{cloud()}</g><g transform="translate(230,160)">{purse()}</g>""",
    )


def no_harm():
    """Who has lost, and pays nothing."""
    save(
        "even_coin",
        460,
        250,
        f"""<defs><radialGradient id="mist"><stop stop-color="#f3f7e2" stop-opacity=".85"/><stop offset="1" stop-color="#d7eadf" stop-opacity="0"/></radialGradient></defs>
<ellipse cx="230" cy="135" rx="190" ry="112" fill="url(#mist)"/><ellipse cx="230" cy="217" rx="98" ry="9" fill="#1d4a55" opacity=".3"/><g transform="translate(230,148) scale(1.2)">{purse(is_empty=False)}</g>""",
    )


def boards():
    wide = (
        '<g filter="url(#raised)"><path d="M80,216 V70 Q80,6 230,6 Q380,6 380,70 V216 Z" fill="url(#gold)"/></g>'
        '<path d="M94,210 V74 Q94,20 230,20 Q366,20 366,74 V210 Z" fill="url(#lacquer)"/>'
    )
    # Its number reaches up to the edge.
    narrow = (
        '<rect x="152" y="1" width="156" height="110" rx="26" fill="url(#gold)"/>'
        '<rect x="158" y="7" width="144" height="104" rx="21" fill="url(#lacquer)"/>'
    )
    for name, height, text, plate in (("liansheng", 202, "连胜", narrow), ("zuigaobei", 250, "新纪录·最高倍数", wide)):
        size = 70 if len(text) < 4 else 42
        save(
            name,
            460,
            height,
            plate
            + f'<g transform="translate(0,{height - 126})">'
            + ribbon(460, 124, "red", "red-deep")
            + title(text, 230, 53 + size * 0.36, size, "url(#gold-pale)", "#7a1d12", "Noto Sans CJK SC")
            + "</g>",
        )
    star = " ".join(
        f"{'L' if i else 'M'}{(10 if i % 2 else 24) * math.sin(math.pi * i / 5):.1f},{-(10 if i % 2 else 24) * math.cos(math.pi * i / 5):.1f}"
        for i in range(10)
    )
    stars = "".join(
        f'<g transform="translate({x},{y}) rotate({turn}) scale({s})"><path d="{star} Z" fill="url(#gold)" stroke="#8d5312" stroke-width="2" stroke-linejoin="round"/></g>'
        for x, y, turn, s in ((50, 74, -26, 1), (112, 46, -12, 1.25), (180, 36, 0, 1.55), (248, 46, 12, 1.25), (310, 74, 26, 1))
    )
    save("start", 360, 240, f'<g filter="url(#soft)">{stars}</g>')


banners()
treasure()
bad_luck()
no_harm()
boards()
