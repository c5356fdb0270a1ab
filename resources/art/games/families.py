"""The lobby's large tiles, one for each place of the hall and for each game that it has tables for. Those of other games
are drawn here too, but stand in a sheet of their own: see more_games.
"""
import random
import sys

from deck import DEFS, card
from drawing import GROUNDS, block, reuse, ring, save, title, words
from games.names import HALL, NAMES
from portrait import figure

WIDTH, HEIGHT = 372, 246

def landlord():
    return figure(2, False, 18, 40, 0.78, "a") + figure(3, True, 198, 40, 0.78, "b") + figure(7, False, 88, 14, 1, "c")


def wildcard():
    gem = (
        f'<g filter="url(#raised)"><path d="M296,34 l30,12 12,30 -12,30 -30,12 -30,-12 -12,-30 12,-30 Z"'
        f' fill="url(#gold)"/></g><circle cx="296" cy="76" r="31" fill="url(#red)"/>'
        + title("癞", 296, 91, 40)
    )
    return (
        card("2", 3, 100, 110, -20, 0.62) + card("2", 4, 150, 98, -4, 0.62) + figure(7, False, 118, 24, 0.92, "c") + gem
    )


def heaven():
    gems = "".join(
        f'<g filter="url(#raised)"><circle cx="{x}" cy="78" r="36" fill="url(#gold)"/></g><circle cx="{x}" cy="78"'
        f' r="29" fill="url(#{paint})"/>'
        + title(text, x, 92, 38)
        for x, paint, text in ((62, "teal", "天"), (310, "red", "地"))
    )
    return figure(8, False, 96, 18, 0.95, "c") + gems


def two_players():
    return (
        figure(6, False, 4, 30, 0.9, "a") + figure(5, True, 188, 30, 0.9, "b") + title("VS", 187, 78, 34, "url(#gold)")
    )


def four_players():
    return (
        figure(4, False, 2, 50, 0.68, "a")
        + figure(5, True, 234, 50, 0.68, "b")
        + figure(3, False, 76, 30, 0.78, "c")
        + figure(7, True, 146, 30, 0.78, "d")
    )


def runner():
    lines = "".join(
        f'<path d="M{x},{y} h{length}" stroke="#fff" stroke-opacity=".35" stroke-width="4" stroke-linecap="round"/>'
        for x, y, length in ((20, 60, 90), (8, 92, 70), (30, 124, 84), (12, 150, 60))
    )
    return (
        lines
        + card("K", 4, 92, 104, -34, 0.5)
        + card("A", 3, 132, 84, -22, 0.52)
        + card("2", 4, 174, 74, -10, 0.54)
        + f'<g transform="rotate(8 260 120)">{figure(4, False, 182, 20, .9, "a")}</g>'
    )


def chip(x, y, radius, paint):
    spokes = "".join(
        f'<rect x="-5" y="{-radius}" width="10" height="{radius * .28}" fill="#fff6e0" transform="rotate({turn})"/>'
        for turn in range(0, 360, 45)
    )
    return (
        f'<g transform="translate({x},{y})"><g filter="url(#raised)"><circle r="{radius}"'
        f' fill="url(#{paint})"/></g>{spokes}<circle r="{radius * .64}" fill="none" stroke="#fff6e0"'
        ' stroke-width="2"/><path'
        f' d="M0,{-radius * .34} l{radius * .28},{radius * .34} {-radius * .28},{radius * .34} {-radius * .28},{-radius * .34} Z"'
        ' fill="url(#gold-pale)"/></g>'
    )


def holdem():
    return (
        card("A", 4, 152, 100, -12, 0.74)
        + card("A", 3, 222, 100, 10, 0.74)
        + chip(76, 140, 34, "red")
        + chip(56, 92, 30, "teal")
        + chip(304, 140, 36, "red")
        + chip(324, 88, 28, "gold-deep")
    )


def three_cards():
    return card("Q", 3, 112, 112, -22, 0.74) + card("K", 3, 186, 92, 0, 0.74) + card("A", 3, 260, 112, 22, 0.74)


def stars():
    random.seed(11)
    star = "M0,-17 L5,-6 17,-4.600 8,3.500 10.500,15.500 0,9.500 -10.500,15.500 -8,3.500 -17,-4.600 -5,-6 Z"
    blocks = ""
    for column in range(6):
        for row in range(3):
            if row == 0 and column in (0, 3, 5):
                continue
            paint = random.choice(["red", "teal", "gold", "sand"])
            blocks += (
                f'<g transform="translate({62 + column * 50},{48 + row * 50})"><g'
                f' filter="url(#raised)">{block(-23, -23, 46, 46, 10, f"url(#{paint})")}</g><path d="{star}"'
                ' fill="#fffaf0" opacity=".85" transform="scale(.8)"/></g>'
            )
    return blocks


def fish(x, y, scale, paint, dark):
    return f"""<g transform="translate({x},{y}) scale({scale})"><g filter="url(#raised)"><path d="M44,0 L84,-28 Q76,0 84,28 Z M-6,-30 Q20,-56 38,-24 Z" fill="{dark}"/>
<path d="M-62,4 Q-40,-40 8,-36 Q44,-30 56,0 Q40,34 4,36 Q-42,38 -62,4 Z" fill="{paint}"/></g>
<path d="M-24,-32 Q-6,0 -24,34" fill="none" stroke="{dark}" stroke-width="4"/>
<path d="M4,-14 q10,6 0,14 M24,-12 q10,6 0,14 M6,10 q10,6 0,14" fill="none" stroke="{dark}" stroke-opacity=".6" stroke-width="4" stroke-linecap="round"/>
<circle cx="-38" cy="-8" r="9" fill="#fff"/><circle cx="-40" cy="-8" r="5" fill="#221410"/>
<path d="M-58,10 Q-50,16 -44,12" fill="none" stroke="#7a2a12" stroke-width="3" stroke-linecap="round"/>
<path d="M0,6 Q18,4 22,18 Q8,24 0,6 Z" fill="{dark}"/></g>"""


def fishing():
    bubbles = "".join(
        f'<circle cx="{x}" cy="{y}" r="{r}" fill="#fff" fill-opacity=".14" stroke="#fff" stroke-opacity=".5"/>'
        for x, y, r in ((60, 60, 10), (84, 36, 6), (48, 112, 6), (318, 50, 12), (338, 90, 7), (200, 28, 7))
    )
    return (
        bubbles
        + fish(268, 66, 0.62, "url(#teal)", "#15605b")
        + fish(160, 104, 1.12, "url(#gold)", "#d2622c")
        + fish(316, 136, 0.5, "url(#red)", "#7d2018")
    )


def tile(text, x, y, turn, colour):
    return (
        f'<g transform="translate({x},{y}) rotate({turn})"><g'
        f' filter="url(#shadow)">{block(-32, -42, 64, 92, 10, "url(#teal)")}</g>{block(-32, -46, 64, 86, 10, "url(#ivory)")}'
        + "".join(
            words(
                letter,
                0,
                (17 if len(text) == 1 else -6 + 34 * row),
                50 if len(text) == 1 else 32,
                colour[row % len(colour)],
                family="Noto Serif CJK SC",
            )
            for row, letter in enumerate(text)
        )
        + "</g>"
    )


def mahjong():
    return (
        tile("一萬", 74, 112, -10, ["#1d4a7a", "#b3201b"])
        + tile("發", 146, 96, -3, ["#1b7670"])
        + tile("中", 222, 96, 4, ["#b3201b"])
        + tile("九萬", 296, 112, 11, ["#1d4a7a", "#b3201b"])
    )


def mahjong_pair():
    return (
        figure(6, False, 8, 42, 0.74, "a")
        + figure(6, True, 216, 42, 0.74, "b")
        + tile("中", 152, 104, -6, ["#b3201b"])
        + tile("發", 222, 104, 6, ["#1b7670"])
    )


def icon(name, scale=1.5, more=""):
    return lambda: reuse("icons/" + name, 186 - 48 * scale, 96 - 48 * scale, scale) + more


def coins():
    return (
        reuse("common/coin_big", 40, 88, 0.8)
        + reuse("common/coin_big", 262, 84, 0.9)
        + reuse("common/coin_big", 236, 118, 0.6)
        + reuse("icons/shop", 110, 18, 1.6)
    )


def friends_room():
    return (
        figure(1, True, 14, 44, 0.74, "a") + figure(5, False, 214, 44, 0.74, "b") + reuse("icons/room", 112, 16, 1.55)
    )


def activities():
    return (
        reuse("icons/gift", 34, 62, 1.05) + reuse("icons/wheel", 238, 62, 1.05) + reuse("icons/activity", 114, 20, 1.5)
    )


def matches():
    return reuse("icons/match", 40, 60, 1) + reuse("icons/match", 238, 60, 1) + reuse("icons/rank", 110, 14, 1.6)


def room_card():
    return (
        '<g transform="translate(186,98) rotate(-8)"><g'
        f' filter="url(#shadow)">{block(-92, -56, 184, 112, 14, "url(#gold)")}</g>{ring(-86, -50, 172, 100, 10, "#fff6da", 2)}</g>'
        + reuse("icons/room", 124, 34, 1.3)
    )


def soon():
    return card("?", 1, 150, 108, -12, 0.6) + card("?", 2, 222, 108, 12, 0.6)


SCREENS = {-4: "商城", -3: "好友房", -2: "活动", -1: "比赛场", 0: "房卡场"}
# By the type of the game: ground, illustration. The first two games of the hall share those of their family, 21 and 22.
PICTURES = {
    -4: ("amber", coins),
    -3: ("teal", friends_room),
    -2: ("wine", activities),
    -1: ("violet", matches),
    0: ("green", room_card),
    3: ("green", holdem),
    4: ("red", three_cards),
    5: ("violet", stars),
    6: ("blue", fishing),
    7: ("moss", mahjong),
    8: ("teal", mahjong_pair),
    9: ("wine", mahjong),
    10: ("amber", mahjong),
    21: ("red", landlord),
    22: ("violet", wildcard),
    23: ("blue", heaven),
    24: ("teal", two_players),
    25: ("moss", four_players),
    26: ("amber", runner),
    **{number: ("green", soon) for number in range(11, 21)},
}
for number, name in HALL.items():
    if number > 2 and number not in PICTURES:
        sys.exit(f"resources/art/games/families.py: PICTURES has none for game {number}, {name}")


def game_tiles(numbers, ending="", height=HEIGHT):
    """A higher tile shows the same picture larger, from its lower edge on."""
    scale = 1 + (height / HEIGHT - 1) / 3
    picture = f"translate({186 * (1 - scale):g},{height - HEIGHT * scale:g}) scale({scale:g})"
    for number in numbers:
        name = SCREENS.get(number) or NAMES.get(number, "敬请期待")
        ground, illustration = PICTURES[number]
        light, deep = GROUNDS[ground]
        rays = "".join(
            f'<path d="M186,110 L-40,-260 L40,-260 Z" transform="rotate({turn} 186 110)"/>'
            for turn in range(0, 360, 30)
        )
        save(
            f"btn_game_type_{number}{ending}",
            WIDTH,
            height,
            f"""{DEFS}
<defs><radialGradient id="ground" cx=".5" cy=".38" r=".78"><stop stop-color="{light}"/>
<stop offset="1" stop-color="{deep}"/></radialGradient>
<linearGradient id="foot" x2="0" y2="1"><stop stop-color="{deep}" stop-opacity="0"/>
<stop offset=".55" stop-color="{deep}" stop-opacity=".88"/><stop offset="1" stop-color="{deep}"/></linearGradient>
<clipPath id="tile"><rect x="8" y="5" width="356" height="{height - 16}" rx="24"/></clipPath></defs>
<g filter="url(#near-shadow)"><rect x="6" y="3" width="360" height="{height - 12}" rx="26" fill="url(#gold-rim)"/></g>
<g clip-path="url(#tile)"><rect width="372" height="{height}" fill="url(#ground)"/>
<g transform="{picture}"><g fill="#fff" opacity=".05">{rays}</g>{illustration()}</g>
<rect y="{height - 106}" width="372" height="100" fill="url(#foot)"/></g>
<rect x="9.500" y="6.500" width="353" height="{height - 19}" rx="22.500" fill="none" stroke="#fff3d0" stroke-opacity=".35" stroke-width="1.500"/>
{title(name, 186, height - 29, 44 if len(name) < 5 else 40)}""",
        )


if __name__ == "__main__":
    game_tiles([number for number in PICTURES if number < 3 or number > 20])
