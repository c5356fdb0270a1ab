"""What players show and throw at each other. Each one has four frames, name_01 to name_04, that play in a loop.

`exp` are faces, `prop` are thrown and burst on arrival, `anim` fill the middle of the table, `redpack` opens. All are
square, so that a list can show them in cells of one size.
"""
import math

from drawing import reuse, save, title

FRAMES = 4
INK = "#5a2a12"
STAR = "M0,-10 L3,-3.400 10,-3 4.700,2 6.400,9 0,5.200 -6.400,9 -4.700,2 -10,-3 -3,-3.400 Z"


def wave(frame):
    """Swings from -1 to 1 and back over the frames."""
    return math.sin(2 * math.pi * frame / FRAMES)


def line(path, width=6, colour=INK):
    return (
        f'<path d="{path}" fill="none" stroke="{colour}" stroke-width="{width}" stroke-linecap="round"'
        ' stroke-linejoin="round"/>'
    )


def eyes(radius=6.5, up=0):
    return "".join(
        f'<ellipse cx="{x}" cy="{50 - up}" rx="{radius}" ry="{radius * 1.25}" fill="{INK}"/><circle cx="{x + 2}"'
        f' cy="{46.5 - up}" r="2.2" fill="#fff"/>'
        for x in (43, 77)
    )


CLOSED = line("M34,52 Q43,42 52,52 M68,52 Q77,42 86,52")
HEART = (
    "M0,9 C-4,5 -10,1 -10,-4 C-10,-8 -7,-10 -5,-10 C-2.500,-10 -1,-8.500 0,-6 C1,-8.500 2.500,-10 5,-10 C7,-10 10,-8"
    " 10,-4 C10,1 4,5 0,9 Z"
)


def mouth(open_, wide=20):
    return (
        f'<path d="M{60 - wide},68 Q60,{72 + open_} {60 + wide},68 Q60,{74 + open_ * 1.9} {60 - wide},68 Z"'
        f' fill="#8c2418" stroke="{INK}" stroke-width="4" stroke-linejoin="round"/>'
    )


def tear(x, y, size=1.0):
    return (
        f'<path d="M0,-9 Q8,2 6,6 A7,7 0 0 1 -6,6 Q-8,2 0,-9 Z" transform="translate({x},{y}) scale({size})"'
        ' fill="#7fd0f2" stroke="#2f86b8" stroke-width="1.500"/>'
    )


# What a face shows in one frame, with w as its swing from -1 to 1.
FACES = {
    1: lambda f, w: CLOSED + mouth(12 + 5 * w, 22),
    2: lambda f, w: CLOSED + mouth(14 + 4 * w, 22) + tear(22, 62 + 5 * w) + tear(98, 62 - 5 * w),
    3: lambda f, w: "".join(
        f'<path d="{HEART}" transform="translate({x},50) scale({1.35 + .2 * w})" fill="#e2483c"/>' for x in (42, 78)
    ) + mouth(9, 18),
    4: (
        lambda f, w: (
            f'<path d="M24,{42 + 2 * w} H96 L92,{58 + 2 * w} Q80,{66 + 2 * w} 68,{58 + 2 * w} L64,{49 + 2 * w} H56'
            f' L52,{58 + 2 * w} Q40,{66 + 2 * w} 28,{58 + 2 * w} Z" fill="#20262e"/>'
        )
        + line(f"M34,{48 + 2 * w} L42,{56 + 2 * w}", 3, "#8fb3c4")
        + line("M46,78 Q62,86 76,74")
    ),
    5: (
        lambda f, w: line("M34,46 Q42,54 52,50 M86,46 Q78,54 68,50")
        + line("M44,84 Q60,68 76,84")
        + tear(38, 62 + f * 6, 1.1)
        + tear(82, 62 + (f + 2) % 4 * 6, 1.1)
    ),
    6: (
        lambda f, w: eyes(5.5)
        + line("M30,34 L52,43 M90,34 L68,43", 7)
        + line("M46,80 Q60,70 74,80")
        + "".join(
            f'<circle cx="{x - 4 * w * s}" cy="{22 - 4 * w}" r="{5.5 + 1.5 * w}" fill="#fff" opacity=".8"/>'
            for x, s in ((17, 1), (103, -1))
        )
    ),
    7: (
        lambda f, w: "".join(
            f'<circle cx="{x}" cy="48" r="{11 + w}" fill="#fff" stroke="{INK}" stroke-width="3"/><circle cx="{x}"'
            f' cy="48" r="4.500" fill="{INK}"/>'
            for x in (42, 78)
        )
        + f'<ellipse cx="60" cy="80" rx="{9 + 2 * w}" ry="{12 + 3 * w}" fill="#8c2418" stroke="{INK}"'
        ' stroke-width="3"/>'
    ),
    8: (
        lambda f, w: line("M34,52 H52 M68,52 H86")
        + f'<ellipse cx="60" cy="78" rx="{7 + 2 * w}" ry="{6 + 2 * w}" fill="#8c2418"/>'
        + title("z", 91, 36 - 2 * f, 20 + 2 * f, "#fff", "#2f6f8f")
        + title("z", 106, 21 - f, 13 + 1.3 * f, "#fff", "#2f6f8f")
    ),
    9: lambda f, w: (
        eyes()
        if f % 2
        else f'<ellipse cx="43" cy="50" rx="6.500" ry="8" fill="{INK}"/>' + line("M68,50 L84,44 M68,50 L84,56")
    ) + line("M42,74 Q62,90 80,70"),
    10: lambda f, w: eyes(5) + line("M44,78 H76") + tear(94, 34 + 5 * f, 1.4),
    11: lambda f, w: "".join(
        f'<path d="M0,0 a4,4 0 0 1 8,0 a8,8 0 0 1 -16,0 a12,12 0 0 1 22,-6" transform="translate({x},50)'
        f' rotate({90 * f})" fill="none" stroke="{INK}" stroke-width="3.500" stroke-linecap="round"/>'
        for x in (42, 78)
    ) + line("M42,80 q6,-8 12,0 t12,0 t12,0", 5),
    12: lambda f, w: "".join(reuse("common/coin", x - 15, 34, 0.7) for x in (42, 78)) + mouth(12 + 3 * w, 22),
}


def faces():
    for number, features in FACES.items():
        for frame in range(FRAMES):
            swing = wave(frame)
            red = number == 6
            save(
                f"exp{number}_{frame + 1:02d}",
                128,
                128,
                f"""
<defs><radialGradient id="face" cx=".42" cy=".32" r=".75"><stop stop-color="{'#ffb27a' if red else '#ffec9a'}"/>
<stop offset="1" stop-color="{'#e0512c' if red else '#f2a93a'}"/></radialGradient></defs>
<g transform="translate(4,2) rotate({4 * swing:.1f} 60 110)"><g filter="url(#raised)"><circle cx="60" cy="60" r="50" fill="url(#face)"/>
</g>
<g fill="url(#blush)"><circle cx="28" cy="70" r="13"/><circle cx="92" cy="70" r="13"/>
</g>{features(frame, swing)}</g>""",
            )


def pieces(colour, shape, reach, size):
    """Eleven pieces that fly apart, near and far ones in turn."""
    text = ""
    for number in range(11):
        angle = 2 * math.pi * number / 11
        distance = reach * (1 if number % 2 else 0.66)
        text += (
            f'<path d="{shape}" fill="{colour}"'
            f' transform="translate({64 + distance * math.cos(angle):.1f},{64 + distance * math.sin(angle):.1f})'
            f' rotate({math.degrees(angle) + 90:.0f}) scale({size * (0.7 if number % 2 else 1.1):.2f})"/>'
        )
    return text


def splash(colour, radius):
    """A blot with drops on its arms."""
    points = [(radius * (1 if number % 2 else 0.62), 2 * math.pi * number / 16) for number in range(16)]
    corners = [(64 + far * math.cos(angle), 64 + far * math.sin(angle)) for far, angle in points]
    middles = [((x + u) / 2, (y + v) / 2) for (x, y), (u, v) in zip(corners, corners[1:] + corners[:1])]
    path = f"M{middles[-1][0]:.1f},{middles[-1][1]:.1f}" + "".join(
        f" Q{x:.1f},{y:.1f} {u:.1f},{v:.1f}" for (x, y), (u, v) in zip(corners, middles)
    )
    return (
        f'<path d="{path} Z" fill="{colour}"/><circle cx="56" cy="54" r="{radius * .22:.0f}" fill="#fff"'
        ' opacity=".35"/>'
    )


THUMB = """<g filter="url(#raised)"><rect x="20" y="58" width="24" height="48" rx="7" fill="url(#teal)"/>
<path d="M48,62 L62,22 Q76,20 74,40 L71,52 H96 Q106,54 103,65 L96,98 Q93,106 84,106 H48 Z" fill="url(#gold)"/></g>"""
TOMATO = """<g filter="url(#raised)"><path d="M64,34 Q106,22 108,66 Q106,108 64,108 Q22,108 20,66 Q22,22 64,34 Z" fill="url(#red)"/>
</g><path d="M64,38 L46,26 L62,32 L66,16 L70,32 L86,26 Z" fill="#4f8f3a" stroke="#35692a" stroke-width="2" stroke-linejoin="round"/>
<path d="M32,56 Q36,42 50,42" fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" opacity=".6"/>"""
ROSE = """<path d="M64,66 Q60,92 66,122" fill="none" stroke="#3f7a35" stroke-width="6" stroke-linecap="round"/>
<path d="M64,96 Q84,76 98,90 Q84,104 64,98 Z" fill="#4f8f3a"/>
<g filter="url(#raised)"><path d="M64,14 Q98,12 98,42 Q96,76 64,78 Q32,76 30,42 Q30,12 64,14 Z" fill="url(#red)"/></g>
<path d="M64,60 Q44,54 46,36 Q56,22 72,30 Q84,40 72,50 Q60,52 60,42 M34,44 Q44,70 64,74 M94,42 Q86,68 68,74" fill="none" stroke="#7d1a16" stroke-width="3.500" stroke-linecap="round"/>"""
BUCKET = """<path d="M30,42 Q64,-6 98,42" fill="none" stroke="#5c6b76" stroke-width="5"/>
<g filter="url(#raised)"><path d="M24,42 H104 L94,106 Q64,116 34,106 Z" fill="url(#teal)"/></g>
<ellipse cx="64" cy="42" rx="40" ry="12" fill="#bfeaf6" stroke="#2f86b8" stroke-width="2"/>
<g fill="#fff" stroke="#7fb9d0" stroke-width="2"><rect x="42" y="28" width="18" height="16" rx="3" transform="rotate(-12 50 36)"/>
<rect x="66" y="28" width="18" height="16" rx="3" transform="rotate(14 74 36)"/></g>"""
LOVE = (
    f'<g filter="url(#raised)"><path d="{HEART}" transform="translate(64,66) scale(4.800)" fill="url(#red)"/></g><path'
    ' d="M32,44 Q36,30 48,30" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round" opacity=".65"/>'
)
FLASH = (
    '<g filter="url(#raised)"><path d="M74,8 L28,72 H58 L48,120 L102,50 H70 Z" fill="url(#gold)" stroke="url(#gold)"'
    ' stroke-width="4" stroke-linejoin="round"/></g>'
)
DROP = "M0,-7 Q7,2 0,7 Q-7,2 0,-7 Z"

# number: the thing, then colour and shape of the pieces it bursts into
PROPS = {
    1: (THUMB, "#f4c35f", STAR),
    2: (TOMATO, "#d8442f", DROP),
    3: (ROSE, "#e2606a", DROP),
    4: (BUCKET, "#8fd6ee", DROP),
    5: (LOVE, "#e2483c", HEART),
    6: (FLASH, "#ffe08a", STAR),
}


def props():
    """The thing, squashed on arrival, then a splash and its pieces."""
    for number, (thing, colour, piece) in PROPS.items():
        squashed = f'<g transform="translate(64,70) scale(1.1,.82) translate(-64,-64)">{thing}</g>'
        frames = (
            thing,
            pieces(colour, piece, 52, 1.1) + squashed,
            splash(colour, 44) + pieces(colour, piece, 54, 1.3),
            pieces(colour, piece, 57, 0.9),
        )
        for frame, drawing in enumerate(frames, 1):
            save(f"prop{number}_{frame:02d}", 128, 128, drawing)


def red_packet():
    """Closed in the first frame; then the flap is gone and coins rise."""
    flap = """<g filter="url(#raised)"><path d="M22,62 A12,12 0 0 1 34,50 H126 A12,12 0 0 1 138,62 V82 Q80,120 22,82 Z" fill="url(#red)"/>
</g>"""
    for frame in range(FRAMES):
        coins = "".join(reuse("common/coin", x, y - 14 * frame, 0.9) for x, y in ((34, 60), (62, 44), (88, 62)))
        save(
            f"redpack1_{frame + 1:02d}",
            190,
            190,
            f"""<g transform="translate(15,0)">
<g filter="url(#shadow)"><rect x="22" y="50" width="116" height="128" rx="12" fill="url(#red-deep)"/>
</g>
{coins if frame else ""}
<g filter="url(#raised)"><path d="M22,80 Q80,118 138,80 V166 A12,12 0 0 1 126,178 H34 A12,12 0 0 1 22,166 Z" fill="url(#red)"/>
</g>
{"" if frame else flap}
<g filter="url(#raised)"><circle cx="80" cy="104" r="22" fill="url(#gold)"/>
</g>{title("开", 80, 114, 28, "#8c241a", "#ffe9ac")}
</g>""",
        )


# Cheers and calls across the whole table.
CALLS = {
    1: ("打得漂亮", "#ffe9ac", "#8c241a"),
    2: ("快点吧", "#ffffff", "#1b5f78"),
    3: ("哈哈哈", "#ffe9ac", "#a35312"),
    4: ("再来一局", "#ffffff", "#1b7670"),
}


def calls():
    for number, (text, fill, line_colour) in CALLS.items():
        for frame in range(FRAMES):
            swing = wave(frame)
            letters = "".join(
                f'<g transform="translate({200 + (place - (len(text) - 1) / 2) * 84:.0f},{203 + (-1) ** place * 8 * swing:.1f})'
                f' rotate({(-1) ** place * 4 * swing:.1f})">{title(letter, 0, 28, 80, fill, line_colour)}</g>'
                for place, letter in enumerate(text)
            )
            save(f"anim{number}_{frame + 1:02d}", 400, 400, letters)


faces()
props()
red_packet()
calls()
