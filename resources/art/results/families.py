"""How a round has ended for the player: the banners, and the boards for a streak of wins and for a record.

The code writes a number over the upper part of a board, and sets `start` on its upper edge.
"""
import math

from drawing import reuse, save, title


def ribbon(width, height, paint, deep):
    """A banner with folded ends."""
    return f"""<g filter="url(#soft)"><path d="M4,{height * .34} H70 V{height - 6} H4 L24,{height * .66} Z M{width - 4},{height * .34} H{width - 70} V{height - 6} H{width - 4} L{width - 24},{height * .66} Z" fill="url(#{deep})"/></g>
<path d="M40,{height - 18} L70,{height - 6} V{height - 18} Z M{width - 40},{height - 18} L{width - 70},{height - 6} V{height - 18} Z" fill="#2a0d08"/>
<g filter="url(#raised)"><path d="M40,6 H{width - 40} V{height - 18} H40 Z" fill="url(#{paint})"/></g>
<path d="M40,13 H{width - 40} M40,{height - 25} H{width - 40}" stroke="#ffe7b3" stroke-opacity=".8" stroke-width="2.500"/>"""


def banners():
    for role, word in (("dizhu", "地主"), ("nongming", "农民")):
        save(
            f"{role}_win",
            460,
            116,
            ribbon(460, 116, "red", "red-deep") + title(f"{word}胜利", 230, 74, 62, "url(#gold-pale)", "#7a1d12", "Noto Sans CJK SC"),
        )
        save(
            f"{role}_lose",
            460,
            116,
            ribbon(460, 116, "grey-deep", "lacquer") + title(f"{word}失败", 230, 74, 62, "#f3f7f2", "#3a4a50", "Noto Sans CJK SC"),
        )
    for name, text, paint, deep, colours in (
        ("game_win", "胜利", "red", "red-deep", ("url(#gold-pale)", "#7a1d12")),
        ("game_lose", "惜败", "grey-deep", "lacquer", ("#f3f7f2", "#3a4a50")),
    ):
        save(name, 340, 116, ribbon(340, 116, paint, deep) + title(text, 170, 74, 62, *colours, "Noto Sans CJK SC"))


def ingot(x, y, scale):
    return f"""<g transform="translate({x},{y}) scale({scale})"><g filter="url(#raised)"><path d="M-62,-18 Q-48,28 0,30 Q48,28 62,-18 Q34,2 0,2 Q-34,2 -62,-18 Z" fill="url(#gold)"/>
<ellipse cy="-8" rx="31" ry="22" fill="url(#gold)"/></g><ellipse cx="-9" cy="-17" rx="12" ry="6" fill="#fff" opacity=".6"/></g>"""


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
    rain = "".join(
        f'<path d="M{x},{y} l-7,26" stroke="#8fd0ee" stroke-width="5" stroke-linecap="round"/>'
        for x, y in ((120, 118), (162, 140), (206, 122), (254, 142), (298, 122), (340, 138))
    )
    save(
        "lose_coin",
        460,
        250,
        f"""<defs><linearGradient id="storm" x2="0" y2="1"><stop stop-color="#a9bdc4"/><stop offset="1" stop-color="#5b737d"/></linearGradient></defs>{rain}
<g filter="url(#raised)"><path d="M110,112 Q66,110 70,76 Q76,48 110,50 Q124,12 176,16 Q214,-2 252,24 Q300,12 322,46 Q376,42 384,78 Q384,112 342,112 Z" fill="url(#storm)"/></g>
<g transform="translate(230,196)"><g filter="url(#raised)"><path d="M-44,-22 Q-62,20 -40,42 Q0,54 40,42 Q62,20 44,-22 Q0,-8 -44,-22 Z" fill="url(#red-deep)"/><path d="M-34,-30 Q0,-14 34,-30 L44,-16 Q0,0 -44,-16 Z" fill="url(#gold-deep)"/></g>
<path d="M-17,12 q6,-6 12,0 M6,12 q6,-6 12,0 M-9,32 q10,-9 20,0" stroke="#f0c9a0" stroke-width="4" fill="none" stroke-linecap="round"/></g>""",
    )


def boards():
    for name, height, text in (("liansheng", 202, "连胜"), ("zuigaobei", 250, "新纪录·最高倍数")):
        size = 70 if len(text) < 4 else 42
        plate = (
            f'<g filter="url(#raised)"><path d="M80,{height - 34} V70 Q80,6 230,6 Q380,6 380,70 V{height - 34} Z" fill="url(#gold)"/></g>'
            f'<path d="M94,{height - 40} V74 Q94,20 230,20 Q366,20 366,74 V{height - 40} Z" fill="url(#lacquer)"/>'
        )
        save(
            name,
            460,
            height,
            (plate if height > 230 else "")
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
boards()
