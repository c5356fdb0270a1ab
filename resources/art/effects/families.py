"""What bursts, flies and puffs over the landlord table. All of it is soft and quick, and drawn with few pixels.

A bomb flies in for its first four frames and then bursts. A plane leads its smoke from right to left: its body fills the
upper half of its frame, because the table hangs the frame's middle at the foot of the smoke.
"""
import math

import fire
from drawing import save, title
from fire import fireball, smoke, sparks

IRON = """<defs><radialGradient id="iron" cx=".36" cy=".3" r=".8"><stop stop-color="#7f8c9c"/><stop offset=".35" stop-color="#384250"/><stop offset="1" stop-color="#10141c"/></radialGradient></defs>"""


def star(points, outer, inner, fill, turn=0.0, more=""):
    path = " ".join(
        f"{'L' if i else 'M'}{r * math.cos(a):.1f},{r * math.sin(a):.1f}"
        for i in range(2 * points)
        for r, a in [((inner if i % 2 else outer), math.radians(turn) + math.pi * i / points)]
    )
    return f'<path d="{path} Z" fill="{fill}" {more}/>'


def bomb():
    for frame in range(4):
        spark = '<circle r="44" fill="url(#glow)"/>' + star(9, 26 + 5 * (frame % 2), 11, "#ffd75e", 20 * frame) + star(8, 13, 7, "#fff3c0", 15 * frame)
        body = f"""<g transform="translate(220,220) rotate({-26 + 14 * frame})">
<path d="M18,-62 Q30,-96 62,-92" fill="none" stroke="#c98a34" stroke-width="8" stroke-linecap="round"/><g transform="translate(66,-93)">{spark}</g>
<rect x="-2" y="-78" width="36" height="22" rx="6" transform="rotate(17)" fill="#4b5666" stroke="#10141c" stroke-width="3"/>
<circle r="64" fill="url(#iron)" stroke="#10141c" stroke-width="3"/><ellipse cx="-24" cy="-30" rx="17" ry="10" fill="#fff" opacity=".55" transform="rotate(-38 -24 -30)"/>
<g fill="#fff"><circle cx="-16" cy="2" r="11"/><circle cx="18" cy="2" r="11"/></g><g fill="#201418"><circle cx="-13" cy="4" r="5.500"/><circle cx="15" cy="4" r="5.500"/></g>
<path d="M-30,-14 L-8,-7 M32,-14 L10,-7" stroke="#e2501c" stroke-width="6" stroke-linecap="round"/><path d="M-14,28 Q2,16 18,28" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round"/></g>"""
        save(f"bomb{frame + 1:02d}", 440, 440, fire.DEFS + IRON + body)
    # From the first flames to the last smoke.
    for step in range(10):
        part = step / 9
        grown = 1 - (1 - part) ** 2.4
        layers = ""
        if step < 6:
            layers += f'<circle r="{(118, 150, 158, 150, 130, 110)[step]}" fill="url(#glow)" opacity="{(1, 0.9, 0.75, 0.6, 0.4, 0.2)[step]}"/>'
        if step > 0:
            layers += smoke(56 + 50 * grown, 46 + 10 * grown, (0.9, 0.95, 0.95, 0.9, 0.72, 0.52, 0.33, 0.17, 0.06)[step - 1])
        if step < 6:
            heat = (1, 1, 0.95, 0.85, 0.65, 0.4)[step]
            layers += f'<g opacity="{(1, 1, 1, 1, 0.85, 0.4)[step]}">{fireball((76, 106, 116, 114, 104, 88)[step], heat)}</g>'
        if step < 7:
            layers += sparks(9, 50 + 100 * grown, 92 + 84 * grown, 6.5 - 5.5 * part, fall=14 * part)
        if 1 <= step < 9:
            size = (58, 100, 88, 84, 84, 84, 82, 78)[step - 1]
            fade = f'opacity="{(1, 1, 1, 1, 1, 0.9, 0.6, 0.25)[step - 1]}"'
            layers += f"<g {fade}>" + title("炸弹", 0, size * 0.36, size, "url(#gold-pale)", "#8c1d0c", "Noto Sans CJK SC") + "</g>"
        save(f"bomb{step + 5:02d}", 440, 440, fire.DEFS + f'<g transform="translate(220,220)">{layers}</g>')


def plane():
    save(
        "plane",
        280,
        280,
        """<defs><linearGradient id="hull" x2="0" y2="1"><stop stop-color="#fffaf0"/><stop offset=".5" stop-color="#f4e2bd"/><stop offset="1" stop-color="#c99a55"/></linearGradient></defs>
<g filter="url(#raised)"><path d="M226,62 L262,8 Q268,4 274,10 L268,74 Z" fill="url(#red)"/><path d="M120,60 L160,14 Q166,9 176,12 L180,62 Z" fill="url(#red-deep)"/>
<path d="M6,82 Q12,46 74,42 L214,50 Q264,54 274,72 Q262,96 206,108 Q120,124 56,114 Q8,106 6,82 Z" fill="url(#hull)"/>
<path d="M20,96 Q90,112 262,84 Q240,100 206,108 Q120,124 56,114 Q30,110 20,96 Z" fill="url(#red)"/>
<path d="M104,84 L196,82 Q214,84 206,94 L150,136 Q138,142 126,138 Z" fill="url(#gold)"/></g>
<path d="M28,66 Q40,50 70,48 L74,68 Q50,74 28,66 Z" fill="#17535a" stroke="#0c3d3d" stroke-width="2"/><path d="M36,62 Q48,53 64,52" stroke="#bfe9e4" stroke-width="3" fill="none" stroke-linecap="round"/>
<g fill="#17535a">"""
        + "".join(f'<circle cx="{x}" cy="68" r="7"/>' for x in range(96, 220, 24))
        + "</g>"
        + '<g transform="translate(236,72)">'
        + star(5, 13, 5.5, "#cf4d36", -90)
        + "</g>",
    )
    for frame in range(3):
        save(f"plane_smoke{frame + 1:02d}", 420, 140, trail(frame))


def trail(frame):
    """Two thin streaks that drift together, widen and fade. Each frame has them waving a third further."""

    def streak(y, thickness):
        upper, lower = [], []
        for x in range(8, 409, 20):
            middle = y + (78 - y) * x / 400 + x * 0.012 * math.sin(x / 32 + math.tau * frame / 3 + y)
            half = thickness * (1 + x / 110) if x > 8 else 0
            upper.append(f"{x},{middle - half:.1f}")
            lower.append(f"{x},{middle + half:.1f}")
        return f'<polygon points="{" ".join(upper + lower[::-1])}"/>'

    return f"""<defs><linearGradient id="thinner" gradientUnits="userSpaceOnUse" x2="400"><stop stop-color="#fff" stop-opacity=".95"/>
<stop offset=".35" stop-color="#fff" stop-opacity=".55"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></linearGradient>
<filter id="haze" filterUnits="userSpaceOnUse" width="420" height="140"><feGaussianBlur stdDeviation="2.2"/></filter></defs>
<g fill="url(#thinner)" filter="url(#haze)">{streak(70, 3)}{streak(85, 3.6)}</g>"""


def puff(x, y, size):
    """A small flat cloud, about twice its size wide: cream, with a soft shade along its foot and a curl that leans outward."""
    heaps = ((-0.62, 0.12, 0.4), (-0.2, -0.28, 0.52), (0.38, -0.1, 0.48), (0.78, 0.2, 0.28), (0.1, 0.26, 0.44), (-0.3, 0.24, 0.4))

    def all_of(colour, less, lift=0.0):
        drawn = "".join(f'<circle cx="{a}" cy="{b - lift:.2f}" r="{r - less:.3f}"/>' for a, b, r in heaps)
        return f'<g fill="{colour}">{drawn}</g>'

    curl = '<path d="M-.46,.16 Q-.5,-.28 -.14,-.3 Q.14,-.28 .12,-.04 Q.08,.12 -.08,.08 Q-.18,.02 -.12,-.08" fill="none" stroke="#dcc8a2" stroke-width=".07" stroke-linecap="round"/>'
    return (
        f'<g transform="translate({x:.1f},{y:.1f}) scale({size if x < 0 else -size:.1f},{size:.1f})">'
        f'{all_of("#b79c72", 0)}{all_of("#dcc8a2", 0.035)}{all_of("#fff6e2", 0.07, 0.07)}{curl if size > 12 else ""}</g>'
    )


# The puffs around somebody who changes his clothes, the nearest last: from where to where each flies, and its size. Above
# the figure hangs the plate with its title, so they part sideways.
PUFFS = (
    ((-30, -42), (-84, -72), 42),
    ((32, -42), (84, -76), 42),
    ((-66, 0), (-118, -24), 38),
    ((68, 2), (120, -22), 38),
    ((-56, 56), (-112, 76), 42),
    ((58, 58), (112, 80), 42),
    ((-26, 98), (-40, 124), 44),
    ((26, 100), (30, 126), 42),
    ((20, 2), (96, 26), 42),
    ((-10, 42), (-92, 34), 46),
)
SPARKS = ((-92, -34, 13), (84, -40, 15), (97, 47, 11))


def cloud():
    """It hides hat and robe while they change. Then its puffs fly apart and shrink to nothing."""
    for step in range(7):
        flown = 1 - (1 - step / 6) ** 1.8
        size = (1, 0.94, 0.72, 0.52, 0.35, 0.2, 0)[step]
        shine = (0, 1, 1.1, 1, 0.8, 0.6, 0.4)[step]
        drawn = "".join(
            puff(x + (to_x - x) * flown, y + (to_y - y) * flown, full * size) for (x, y), (to_x, to_y), full in PUFFS if size
        )
        for x, y, full in SPARKS if shine else ():
            spark = star(4, full * shine, 0.28 * full * shine, "#ffd257", 90)
            drawn += f'<g transform="translate({x * (0.85 + 0.3 * flown):.1f},{y * (0.85 + 0.3 * flown):.1f})">{spark}</g>'
        save(f"cloud_{step + 1:02d}", 280, 300, f'<g transform="translate(140,150)">{drawn}</g>')


def rays():
    """They turn behind what is celebrated."""
    beams = "".join(f'<path d="M0,0 L270,-26 V26 Z" transform="rotate({turn})"/>' for turn in range(0, 360, 24))
    save(
        "guang",
        560,
        560,
        f"""<defs><radialGradient id="beam" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="272"><stop stop-color="#fff3c4" stop-opacity=".95"/><stop offset=".5" stop-color="#ffd978" stop-opacity=".6"/>
<stop offset=".8" stop-color="#ffd978" stop-opacity=".18"/>
<stop offset="1" stop-color="#ffd978" stop-opacity="0"/></radialGradient></defs><g transform="translate(280,280)"><circle r="272" fill="url(#beam)" opacity=".55"/><g fill="url(#beam)">{beams}</g></g>""",
    )


def multiple():
    """The code writes the digits beside it, from 30 on."""
    save(
        "betchenyi",
        44,
        62,
        '<path d="M9,24 L22,37 M22,24 L9,37" stroke="#3a1c0c" stroke-width="13" stroke-linecap="round"/><path d="M9,24 L22,37 M22,24 L9,37"'
        ' stroke="url(#gold-pale)" stroke-width="7" stroke-linecap="round"/>',
    )


bomb()
plane()
cloud()
rays()
multiple()
