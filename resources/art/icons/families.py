"""Medals, the small tags that hang on a corner of a tile, and what lists of contacts share."""
import math

from buttons import KEYS, key
from drawing import ingot, reuse, save, words

# Emblems within a circle of radius 9 around the middle.
STAR = "M0,-9 L2.6,-3 9,-2.5 4.2,1.7 5.7,8 0,4.6 -5.700,8 -4.2,1.7 -9,-2.5 -2.6,-3 Z"
EMBLEMS = {
    "star": STAR,
    "crown": "M-9,6 L-8,-5 -3.500,0 0,-8 3.5,0 8,-5 9,6 Z",
    "spade": (
        "M0,-9 C3,-5 8.5,-2 8.5,2.500 C8.5,6 4.5,7 1.8,4.5 L3,9 H-3 L-1.8,4.500 C-4.5,7 -8.5,6 -8.5,2.5 C-8.500,-2"
        " -3,-5 0,-9 Z"
    ),
    "flame": (
        "M0,-10 C1,-5 7,-3 7,3 C7,7 4,9 0,9 C-4,9 -7,7 -7,3 C-7,0 -5,-1 -4,-4 C-2.500,-3 -2,-2 -2,-1 C0,-3 0,-7 0,-10 Z"
    ),
}
METALS = {
    "bronze": ("#f3c39a", "#b56b3a", "#6d3514", "#7a3b1c"),
    "silver": ("#ffffff", "#aebbc4", "#5c6b76", "#3f5f78"),
    "gold": ("#ffefb5", "#e3a23a", "#8d5312", "#b23a2b"),
}


def rosette(outer, inner, teeth):
    points = []
    for step in range(teeth * 2):
        radius = outer if step % 2 == 0 else inner
        angle = math.pi * step / teeth
        points.append(f"{radius * math.sin(angle):.2f},{-radius * math.cos(angle):.2f}")
    return "M" + " L".join(points) + " Z"


def medals():
    number = 1
    for light, deep, line, enamel in METALS.values():
        for emblem in EMBLEMS.values():
            save(
                f"icon_medal_{number}",
                44,
                44,
                f"""
<defs><linearGradient id="metal" x2="0" y2="1"><stop stop-color="{light}"/><stop offset="1" stop-color="{deep}"/>
</linearGradient></defs>
<g transform="translate(22,21)"><g filter="url(#raised)"><path d="{rosette(18.5, 16, 14)}" fill="url(#metal)" stroke="url(#metal)" stroke-width="2" stroke-linejoin="round"/>
</g>
<circle r="13" fill="{enamel}" stroke="{line}" stroke-width="1.2"/>
<path d="M-10.500,-5 A11.5,11.500 0 0 1 10.5,-5" fill="none" stroke="#fff" stroke-opacity=".3" stroke-width="1.5"/>
<path d="{emblem}" fill="url(#metal)" stroke="#2a0f00" stroke-opacity=".35" stroke-width=".6" transform="scale(.92)"/>
</g>""",
            )
            number += 1


TAGS = {
    "1": ("热", "red"),
    "2": ("新", "teal"),
    "3": ("惠", "gold"),
    "4": ("荐", "teal"),
    "5": ("限时", "red"),
    "6": ("贵宾", "gold"),
    "7": ("活动", "red"),
    "8": ("广告", "grey"),
    "dz": ("地主", "red"),
}


def tags():
    for name, (text, colour) in TAGS.items():
        width = 48 if len(text) == 1 else 68
        ink = "#5b3009" if colour == "gold" else "#fffaf0"
        save(
            f"icon_tag_{name}",
            width,
            40,
            f"""
<g filter="url(#raised)"><path d="M14,4 H{width - 4} V24 A10,10 0 0 1 {width - 14},34 H4 V14 A10,10 0 0 1 14,4 Z" fill="url(#{colour})"/>
</g>
{words(text, width / 2, 27, 21, ink)}""",
        )


def contacts():
    """What has no face of its own stands in the lists with a picture like a player's. Any chat can be kept away."""
    for name, icon, ground in (("group", "friends", "#8fb3a2"), ("room", "room", "#e2a35f"), ("match", "match", "#8d93c9")):
        save(
            f"contact_{name}",
            128,
            128,
            f"""<defs><radialGradient id="ground" cy=".35" r=".8"><stop stop-color="#fff6dc"/>
<stop offset="1" stop-color="{ground}"/></radialGradient></defs>
<rect width="128" height="128" rx="18" fill="url(#ground)"/>{reuse(f"icons/{icon}", 16, 16, 1)}""",
        )
    for name, text, kind, ink in (("block", "屏蔽", "quiet", "#4a2f1e"), ("unblock", "取消屏蔽", "secondary", "#fffaf0")):
        size = 30 if len(text) < 4 else 27
        save(f"btn_{name}_msg", 156, 90, key(156, 90, 24, KEYS[kind], 6) + words(text, 78, 53, size, ink))


def coins():
    """What a sum buys, in three sizes: a few coins, a heap, a bowl that runs over."""

    def coin(x, y, scale=0.42):
        return reuse("common/coin_big", x - 48 * scale, y - 46 * scale, scale)

    few = [(44, 82), (86, 82), (65, 51)]
    heap = [(44, 70), (86, 70), (65, 76), (27, 88), (103, 88), (46, 92), (84, 92), (65, 96), (20, 108), (110, 108), (42, 110), (88, 110), (65, 112)]
    over = [(30, 50), (100, 50), (47, 45), (83, 45), (38, 60), (92, 60), (56, 58), (74, 58)]
    beside = [(17, 112), (113, 112), (33, 116)]
    bowl = """<g filter="url(#raised)"><path d="M10,66 H120 C118,96 98,108 86,112 L90,122 H40 L44,112 C32,108 12,96 10,66 Z" fill="url(#red)"/></g>
<g filter="url(#raised)"><rect x="5" y="59" width="120" height="13" rx="6.500" fill="url(#gold)"/><rect x="38" y="114" width="54" height="9" rx="4.500" fill="url(#gold)"/></g>
<path d="M65,76 l13,13 -13,13 -13,-13 Z" fill="url(#gold)"/><path d="M65,82.500 l6.500,6.500 -6.500,6.500 -6.500,-6.500 Z" fill="#a83226"/>
<path d="M20,80 Q26,96 42,103 M110,80 Q104,96 88,103" fill="none" stroke="#f4c35f" stroke-width="3" stroke-linecap="round"/>"""
    pile = {
        1: "".join(coin(x, y, 0.54) for x, y in few),
        2: ingot(65, 48, 0.52) + "".join(coin(x, y, 0.34) for x, y in heap),
        3: ingot(65, 27, 0.56) + "".join(coin(x, y, 0.36) for x, y in over) + bowl + "".join(coin(x, y, 0.3) for x, y in beside),
    }
    for size, drawing in pile.items():
        save(f"coins_{size}", 130, 130, drawing)


medals()
tags()
contacts()
coins()
