"""The people of the hall: the player's figure, which rises in rank from farmhand to emperor.

`person` draws one from head to waist in a box 200 wide and 230 high. Hair, hat and robe tell the rank, or the role at a
table; the face stays the same, and shows a mood.
"""
import re
from dataclasses import dataclass

SKIN = "#ffdfc0"
SKIN_SHADE = "#eeb48d"
HAIR = "#2a1a18"
HAIR_LIGHT = "#54362e"
INK = "#3a211a"

# rank: robe, darker robe, collar, hat of a man, hat of a woman
RANKS = {
    1: ("#a98a62", "#7b6040", "#efe3c8", "headcloth", "headcloth"),
    2: ("#8fa06a", "#65764a", "#f3e8cd", "straw", "straw"),
    3: ("#6f9aa3", "#4b727c", "#f3e8cd", "cone", "cone"),
    4: ("#a4693f", "#774628", "#f0dfc0", "fur", "fur"),
    5: ("#4f8f86", "#2f655f", "#fbf1dc", "cap", "flower"),
    6: ("#5f7fb2", "#3e5a8a", "#fbf1dc", "round", "pins"),
    7: ("#8a5fa3", "#623f7c", "#ffeec9", "merchant", "pearls"),
    8: ("#e9e2d2", "#bdb49f", "#3f7f86", "scholar", "jade"),
    9: ("#b8392f", "#84231f", "#fff0d2", "official", "gold"),
    10: ("#2f5f7a", "#1c4058", "#f6c969", "general", "phoenix"),
    11: ("#f0b840", "#c07f1c", "#a92f26", "emperor", "empress"),
}
# The same for the roles of a round.
ROLES = {
    "landlord": ("#c2422f", "#7d1f1a", "#ffe3a0", "merchant", "gold"),
    "peasant": ("#6fa28b", "#3f6f5c", "#f3e8cd", "straw", "straw"),
    "peasant_2": ("#d39a55", "#96602b", "#f7ecd4", "bandana", "kerchief"),
    "peasant_3": ("#8d7fb5", "#5d5088", "#f3ead9", "headcloth", "headcloth"),
}


@dataclass
class Mood:
    eyes: str = "open"  # a key of EYES
    mouth: str = "rest"  # a key of MOUTHS
    brows: float = 0  # above 0 raised, below 0 worried: how far their inner ends rise
    tears: int = 0  # how far they have run down, in steps


REST = Mood()
HEM = 232  # where a half figure ends


def gold(shape):
    return f'<g fill="url(#gold)" stroke="#8d5312" stroke-width="1.6" stroke-linejoin="round">{shape}</g>'


def gem(x, y, colour="#d8442f", r=5):
    return (
        f'<circle cx="{x}" cy="{y}" r="{r}" fill="{colour}" stroke="#7a2a12" stroke-opacity=".5"/>'
        f'<circle cx="{x - r * .3}" cy="{y - r * .35}" r="{r * .3}" fill="#fff" opacity=".8"/>'
    )


def tassels(x, count, step, top, length, colour="#fff3da"):
    """Strings of beads, as they hang from a court hat."""
    beads = ""
    for string in range(count):
        for bead in range(length):
            beads += f'<circle cx="{x + string * step}" cy="{top + bead * 6.5}" r="2.6"/>'
    return f'<g fill="{colour}" stroke="#a8691c" stroke-width=".8">{beads}</g>'


KNOT = f"""<ellipse cx="100" cy="42" rx="18" ry="16" fill="{HAIR}"/>
<path d="M89,36 Q98,29 108,33" stroke="{HAIR_LIGHT}" stroke-width="4" fill="none" stroke-linecap="round"/>"""
BUNS = f"""<g fill="{HAIR}"><circle cx="58" cy="48" r="19"/><circle cx="142" cy="48" r="19"/></g>
<path d="M47,42 Q54,33 64,36 M131,42 Q138,33 148,36" stroke="{HAIR_LIGHT}" stroke-width="4" fill="none" stroke-linecap="round"/>"""
HIGH_BUN = f"""<path d="M66,58 Q60,14 100,12 Q140,14 134,58 Z" fill="{HAIR}"/>
<path d="M78,34 Q86,20 104,20" stroke="{HAIR_LIGHT}" stroke-width="5" fill="none" stroke-linecap="round"/>"""


def dots(places):
    """The pattern of blue cotton: white blossoms."""
    return '<g fill="#f3ead2">' + "".join(f'<circle cx="{x}" cy="{y}" r="3.4"/>' for x, y in places) + "</g>"


# hat: what lies behind the head, what lies on it
HATS = {
    "bandana": (
        "",
        """<path d="M45,88 Q40,32 100,29 Q160,32 155,88 Q130,66 100,66 Q70,66 45,88 Z" fill="#40659a" stroke="#223a5f" stroke-width="1.500"/>"""
        + dots(((52, 62), (64, 47), (82, 37), (118, 37), (136, 47), (148, 62)))
        + """<path d="M45,88 Q70,66 100,66 Q130,66 155,88 L155,76 Q130,54 100,54 Q70,54 45,76 Z" fill="#2f4f80"/>
<path d="M100,60 Q78,52 74,34 Q94,36 103,56 Z M102,60 Q104,36 126,30 Q126,50 108,62 Z" fill="#5b82b8" stroke="#223a5f" stroke-width="1.500" stroke-linejoin="round"/>
<rect x="93" y="52" width="18" height="16" rx="7" fill="#40659a" stroke="#223a5f" stroke-width="1.500"/>""",
    ),
    "kerchief": (
        "",
        """<path d="M100,154 C58,150 32,126 37,82 C38,44 66,26 100,26 C134,26 162,44 163,82 C168,126 142,150 100,154 Z M100,148 C130,144 149,120 148,92 Q143,72 100,58 Q57,72 52,92 C51,120 70,144 100,148 Z" fill="#40659a" fill-rule="evenodd" stroke="#223a5f" stroke-width="1.500"/>"""
        + dots(((62, 56), (80, 44), (100, 37), (120, 44), (138, 56), (86, 57), (114, 57), (46, 76), (154, 76), (45, 100), (155, 100), (54, 122), (146, 122)))
        + """<path d="M96,152 Q76,156 72,176 Q92,176 101,158 Z M104,152 Q124,156 128,176 Q108,176 99,158 Z" fill="#5b82b8" stroke="#223a5f" stroke-width="1.500" stroke-linejoin="round"/>
<ellipse cx="100" cy="153" rx="9" ry="7" fill="#40659a" stroke="#223a5f" stroke-width="1.500"/>""",
    ),
    "headcloth": (
        "",
        """<path d="M46,84 Q44,40 100,37 Q156,40 154,84 Q128,64 100,64 Q72,64 46,84 Z" fill="url(#cloth)" stroke="#00000022" stroke-width="1.5"/>
<path d="M150,74 q22,-4 26,10 q-12,4 -24,-1 q12,9 8,20 q-14,-6 -14,-22 Z" fill="url(#cloth)" stroke="#00000030"/>""",
    ),
    "straw": (
        """<ellipse cx="100" cy="64" rx="86" ry="27" fill="#b98737"/>""",
        """<path d="M18,64 Q20,48 62,43 Q66,14 100,14 Q134,14 138,43 Q180,48 182,64 Q178,80 150,80 Q128,64 100,64 Q72,64 50,80 Q22,80 18,64 Z" fill="url(#straw)" stroke="#9a6b25" stroke-width="1.5"/>
<path d="M62,43 Q100,56 138,43 L137,52 Q100,66 63,52 Z" fill="#b8392f"/>
<path d="M30,62 Q60,52 64,53 M170,62 Q140,52 136,53 M80,24 Q100,30 120,24" fill="none" stroke="#a97a2e" stroke-opacity=".6" stroke-width="2"/>""",
    ),
    "cone": (
        """<ellipse cx="100" cy="68" rx="84" ry="20" fill="#94672a"/>""",
        """<path d="M14,72 L92,19 Q100,14 108,19 L186,72 Q144,60 100,60 Q56,60 14,72 Z" fill="url(#straw)" stroke="#9a6b25" stroke-width="1.5" stroke-linejoin="round"/>
<path d="M98,17 L62,62 M102,17 L138,62 M100,17 V60 M40,54 Q100,36 160,54" fill="none" stroke="#a97a2e" stroke-opacity=".55" stroke-width="2"/>""",
    ),
    "fur": (
        KNOT,
        """<path d="M44,78 Q46,54 100,52 Q154,54 156,78 Q156,86 146,84 Q124,70 100,70 Q76,70 54,84 Q44,86 44,78 Z" fill="#8a5a34" stroke="#5f3a1d" stroke-width="1.5"/>
<path d="M54,70 l4,8 M68,64 l3,9 M84,60 l2,9 M100,59 v9 M116,60 l-2,9 M132,64 l-3,9 M146,70 l-4,8" stroke="#d2a678" stroke-width="3" stroke-linecap="round"/>
<path d="M138,62 Q148,37 166,31 Q164,51 146,68 Z" fill="#c9503a" stroke="#8c281e" stroke-width="1.500"/>""",
    ),
    "cap": (
        "",
        """<path d="M48,80 Q44,28 100,26 Q156,28 152,80 Q126,66 100,66 Q74,66 48,80 Z" fill="url(#cloth)" stroke="#00000030" stroke-width="1.5"/>
<path d="M48,80 Q74,62 100,62 Q126,62 152,80 L152,70 Q126,52 100,52 Q74,52 48,70 Z" fill="#00000030"/>""",
    ),
    "round": (
        "",
        """<path d="M52,74 Q52,26 100,24 Q148,26 148,74 Q124,62 100,62 Q76,62 52,74 Z" fill="#2e3b56" stroke="#182136" stroke-width="1.5"/>
<path d="M100,24 V62 M76,30 Q68,46 70,66 M124,30 Q132,46 130,66" fill="none" stroke="#55688f" stroke-width="2"/>
<path d="M52,74 Q76,60 100,60 Q124,60 148,74 L148,64 Q124,50 100,50 Q76,50 52,64 Z" fill="#1d2840"/>"""
        + gem(100, 21, "#d8442f", 7),
    ),
    "merchant": (
        "",
        """<path d="M52,74 Q50,22 100,20 Q150,22 148,74 Q124,62 100,62 Q76,62 52,74 Z" fill="#3b2144" stroke="#241029" stroke-width="1.5"/>
"""
        + gold('<path d="M51,74 Q76,59 100,59 Q124,59 149,74 L149,62 Q124,47 100,47 Q76,47 51,62 Z"/>')
        + gem(100, 54, "#38a394", 6)
        + gem(100, 21, "#f4c35f", 6),
    ),
    "scholar": (
        "",
        """<path d="M54,72 L48,22 Q74,12 100,12 Q126,12 152,22 L146,72 Q124,62 100,62 Q76,62 54,72 Z" fill="#27454f" stroke="#142a32" stroke-width="1.5" stroke-linejoin="round"/>
<path d="M53,66 Q76,52 100,52 Q124,52 147,66" fill="none" stroke="#6f9aa3" stroke-width="3"/>
<rect x="92" y="44" width="16" height="13" rx="3" fill="#8fd0bd" stroke="#2b6f62"/>
<path d="M148,30 q24,22 18,56 q-10,0 -14,-8 q2,-26 -8,-36 Z" fill="#1d3640"/>""",
    ),
    "official": (
        """<g fill="#1c1820" stroke="#000" stroke-opacity=".4"><path d="M56,52 Q24,40 4,50 Q-2,60 8,64 Q30,66 58,62 Z"/>
<path d="M144,52 Q176,40 196,50 Q202,60 192,64 Q170,66 142,62 Z"/></g>""",
        """<path d="M52,74 Q48,50 62,42 Q64,14 100,14 Q136,14 138,42 Q152,50 148,74 Q124,62 100,62 Q76,62 52,74 Z" fill="#25202a" stroke="#0d0a10" stroke-width="1.5"/>
<path d="M62,42 Q100,54 138,42" fill="none" stroke="#5a5062" stroke-width="2.5"/>"""
        + gold('<path d="M100,42 l9,9 -9,9 -9,-9 Z"/>'),
    ),
    "general": (
        """<path d="M100,24 Q94,8 112,12 Q105,16 108,24 Z" fill="#d8442f"/>""",
        gold(
            """<path d="M46,92 Q40,30 100,22 Q160,30 154,92 L142,96 Q144,74 132,70 Q116,62 100,62 Q84,62 68,70 Q56,74 58,96 Z"/>"""
        )
        + """<path d="M100,22 V62 M52,66 Q74,50 100,50 Q126,50 148,66" fill="none" stroke="#8d5312" stroke-width="2.5"/>"""
        + gold('<path d="M76,50 Q86,34 100,48 Q114,34 124,50 Q112,62 100,60 Q88,62 76,50 Z"/>')
        + gem(100, 52, "#38a394", 6),
    ),
    "emperor": (
        "",
        """<path d="M58,70 Q56,34 100,32 Q144,34 142,70 Q124,62 100,62 Q76,62 58,70 Z" fill="#25202a" stroke="#0d0a10" stroke-width="1.5"/>"""
        + gold('<path d="M28,22 L172,22 L164,36 L36,36 Z"/>')
        + '<path d="M36,36 H164" stroke="#6b3c10" stroke-width="2"/>'
        + gold('<path d="M58,70 Q76,58 100,58 Q124,58 142,70 L142,60 Q124,48 100,48 Q76,48 58,60 Z"/>')
        + gem(100, 53, "#d8442f", 5)
        + tassels(42, 4, 9, 42, 5)
        + tassels(131, 4, 9, 42, 5),
    ),
    "flower": (
        BUNS,
        """<g fill="#f08a8a" stroke="#b84a4a"><circle cx="136" cy="54" r="7"/>
<circle cx="148" cy="50" r="7"/><circle cx="146" cy="62" r="7"/></g>
<circle cx="143" cy="55" r="4.5" fill="#ffe08a"/>""",
    ),
    "pins": (
        BUNS,
        gold('<path d="M40,52 h32 v5 h-32 Z M128,52 h32 v5 h-32 Z"/>')
        + gem(38, 54, "#6fb4e8")
        + gem(162, 54, "#6fb4e8"),
    ),
    "pearls": (
        HIGH_BUN,
        '<g fill="#fffaf0" stroke="#c9a46a">'
        + "".join(
            f'<circle cx="{x}" cy="{y}" r="5"/>'
            for x, y in ((62, 60), (74, 53), (87, 49), (100, 48), (113, 49), (126, 53), (138, 60))
        )
        + "</g>"
        + gem(100, 33, "#b27ad0", 7),
    ),
    "jade": (
        HIGH_BUN,
        '<path d="M56,34 L146,22" stroke="#5fb59d" stroke-width="7" stroke-linecap="round"/><path d="M56,33 L146,21"'
        ' stroke="#c8f0df" stroke-width="2" stroke-linecap="round"/>'
        + '<path d="M58,40 v20" stroke="#5fb59d" stroke-width="2"/>'
        + gem(58, 62, "#8fd0bd", 5),
    ),
    "gold": (
        HIGH_BUN,
        gold('<path d="M62,58 Q80,44 100,44 Q120,44 138,58 L134,46 122,30 112,40 100,18 88,40 78,30 66,46 Z"/>')
        + gem(100, 38)
        + gem(78, 46, "#38a394", 4)
        + gem(122, 46, "#38a394", 4),
    ),
    "phoenix": (
        HIGH_BUN,
        gold(
            '<path d="M56,64 Q76,48 100,48 Q124,48 144,64 L156,36 138,44 134,24 118,37 100,14 82,37 66,24 62,44 44,36'
            ' Z"/>'
        )
        + gem(100, 30, "#d8442f", 7)
        + gem(76, 42, "#38a394")
        + gem(124, 42, "#38a394")
        + tassels(46, 1, 9, 52, 6)
        + tassels(154, 1, 9, 52, 6),
    ),
    "empress": (
        HIGH_BUN,
        gold(
            '<path d="M50,66 Q74,48 100,48 Q126,48 150,66 L174,44 154,43 164,24 140,32 128,15 114,30 100,11 86,30 72,15'
            ' 60,32 36,24 46,43 26,44 Z"/>'
        )
        + gem(100, 24, "#d8442f", 9)
        + gem(74, 36, "#38a394", 6)
        + gem(126, 36, "#38a394", 6)
        + gem(56, 46, "#6fb4e8")
        + gem(144, 46, "#6fb4e8")
        + tassels(30, 2, 9, 50, 7)
        + tassels(161, 2, 9, 50, 7),
    ),
}


def lashes(path, width=5):
    return f'<path d="{path}" fill="none" stroke="{INK}" stroke-width="{width}" stroke-linecap="round" stroke-linejoin="round"/>'


def open_eyes(look=0.0, size=1.0):
    return (
        f'<g fill="{INK}"><ellipse cx="{79 + look}" cy="101" rx="{6.6 * size}" ry="{8.6 * size}"/><ellipse'
        f' cx="{121 + look}" cy="101" rx="{6.6 * size}" ry="{8.6 * size}"/></g><g fill="#fff"><circle'
        f' cx="{81.5 + look}" cy="97.5" r="2.6"/><circle cx="{123.5 + look}" cy="97.5" r="2.6"/></g>'
    )


EYES = {
    "open": open_eyes(),
    "left": open_eyes(-4),
    "right": open_eyes(4),
    "wide": open_eyes(0, 1.2),
    "blink": lashes("M71,102 H87 M113,102 H129"),
    "happy": lashes("M70,104 Q79,92 88,104 M112,104 Q121,92 130,104"),
    "shut": lashes("M71,95 L87,102 L71,109 M129,95 L113,102 L129,109"),
    "sad": lashes("M70,99 Q79,108 88,101 M112,101 Q121,108 130,99"),
}
MOUTH_LINE = 'stroke="#5f1c15" stroke-width="2.5" stroke-linejoin="round" stroke-linecap="round"'
MOUTHS = {
    "grin": f'<path d="M84,121 Q100,126 116,121 Q114,138 100,138 Q86,138 84,121 Z" fill="#fff" {MOUTH_LINE}/>',
    "laugh": f'<path d="M82,119 Q100,124 118,119 Q117,143 100,143 Q83,143 82,119 Z" fill="#8c2f25" {MOUTH_LINE}/>'
    '<path d="M86,122 Q100,126 114,122 L113,127 Q100,130 87,127 Z" fill="#fff"/><path d="M91,139 Q100,130 109,139 Q100,144 91,139 Z" fill="#ef7f6d"/>',
    "sad": f'<path d="M88,132 Q100,121 112,132" fill="none" {MOUTH_LINE}/>',
    "wail": f'<path d="M86,136 Q86,119 100,119 Q114,119 114,136 Q100,130 86,136 Z" fill="#8c2f25" {MOUTH_LINE}/>',
    "sob": f'<path d="M84,139 Q83,117 100,117 Q117,117 116,139 Q100,131 84,139 Z" fill="#8c2f25" {MOUTH_LINE}/>',
    "pout": f'<ellipse cx="100" cy="128" rx="5" ry="4.5" fill="#8c2f25" {MOUTH_LINE}/>',
}


def rest_mouth(female):
    if female:
        return (
            '<path d="M91,125 Q100,134 109,125 Q100,128 91,125 Z" fill="#d8443c" stroke="#d8443c" stroke-width="2.5"'
            ' stroke-linejoin="round"/>'
        )
    return f'<path d="M87,123 Q100,136 113,123" fill="#8c2f25" {MOUTH_LINE}/>'


def tears(steps):
    """Two streams that swell and end in a drop."""
    if not steps:
        return ""
    end = 108 + 9 * steps
    streams = "".join(
        f'<path d="M{x - 5},107 Q{x},111 {x + 5},107 L{x + 5 + lean},{end} a6,6 0 0 1 -11,0 Z"/>' for x, lean in ((74, -4), (126, 5))
    )
    return f'<g fill="#9fdcf6" stroke="#3f9ac6" stroke-width="1.3" opacity=".92">{streams}</g>'


def face(female, beard, mood=REST):
    outer = -3 * mood.brows if mood.brows < 0 else 0
    inner = 6 * abs(mood.brows)
    lift = 5 * max(mood.brows, 0)
    if mood.brows >= 0:
        brows = (
            f"M69,{86 - lift} Q78,{80 - lift} 88,{84 - lift} M112,{84 - lift} Q122,{80 - lift} 131,{86 - lift}"
            if female
            else f"M66,{86 - lift} Q77,{77 - lift} 89,{83 - lift} M111,{83 - lift} Q123,{77 - lift} 134,{86 - lift}"
        )
    else:
        brows = f"M66,{86 + outer} Q78,{84 - inner / 3} 89,{84 - inner} M111,{84 - inner} Q122,{84 - inner / 3} 134,{86 + outer}"
    parts = [
        f'<path d="M50,92 C48,54 152,54 150,92 C150,124 128,147 100,147 C72,147 50,124 50,92 Z" fill="url(#skin)"/>',
        (
            f'<g fill="url(#blush)"><ellipse cx="67" cy="117" rx="15" ry="11"/><ellipse cx="133" cy="117" rx="15"'
            f' ry="11"/></g>'
        ),
        EYES[mood.eyes],
        f'<path d="{brows}" fill="none" stroke="{HAIR}" stroke-width="{3 if female else 5}" stroke-linecap="round"/>',
        (
            f'<path d="M97,112 Q100,115 103,112" fill="none" stroke="{SKIN_SHADE}" stroke-width="3"'
            ' stroke-linecap="round"/>'
        ),
    ]
    if female and mood.eyes in ("open", "left", "right", "wide"):
        parts.append(lashes("M73,97 Q69,96 66,92 M127,97 Q131,96 134,92", 3))
    if female:
        parts.append('<path d="M100,70 q4,5 0,9 q-4,-4 0,-9 Z" fill="#d8443c"/>')
    parts.append(tears(mood.tears))
    parts.append(MOUTHS.get(mood.mouth) or rest_mouth(female))
    if beard:
        parts.append(
            f'<path d="M78,121 Q90,113 100,119 Q110,113 122,121 Q110,121 100,122 Q90,121 78,121 Z" fill="{HAIR}"/>'
        )
        parts.append(f'<path d="M90,139 Q100,144 110,139 Q108,166 100,172 Q92,166 90,139 Z" fill="{HAIR}"/>')
    return "".join(parts)


def both_sides(left):
    return f'{left}<g transform="translate(200,0) scale(-1,1)">{left}</g>'


def raised_arms(robe_dark, collar, up):
    """Arms that grow out of the shoulders, higher with `up`: what lies behind the robe in its own paint, and the folds on it."""
    wrist, elbow = 152 - 8 * up, 204 - 3 * up
    arm = f"""<path d="M17,{wrist + 4} L19,{wrist - 12} H32 L34,{wrist + 4} Z" fill="{SKIN}"/>
<path d="M15,{wrist - 20} Q13,{wrist - 36} 27,{wrist - 36} Q40,{wrist - 35} 38,{wrist - 20} Q37,{wrist - 9} 26,{wrist - 9} Q16,{wrist - 9} 15,{wrist - 20} Z" fill="{SKIN}"/>
<path d="M22,{wrist - 35} v9 M28,{wrist - 36} v10 M34,{wrist - 34} v8 M38,{wrist - 21} Q31,{wrist - 23} 27,{wrist - 17}" fill="none" stroke="{SKIN_SHADE}" stroke-width="2" stroke-linecap="round"/>
<path d="M100,164 C66,162 52,170 42,{elbow - 26} L39,{wrist} L11,{wrist - 2} C9,{wrist + 20} 1,{elbow - 16} 6,{elbow} C10,{elbow + 14} 24,{elbow + 18} 36,{elbow + 26} L100,240 Z" fill="url(#robe)"/>
<path d="M10,{wrist + 6} L11,{wrist - 4} Q25,{wrist + 1} 39,{wrist - 2} L40,{wrist + 8} Q25,{wrist + 11} 10,{wrist + 6} Z" fill="{collar}" stroke="#00000026" stroke-width="1.500"/>"""
    fold = f'<path d="M42,{elbow - 26} Q40,{elbow - 10} 27,{elbow - 4} M36,{elbow + 25} Q44,{elbow + 20} 47,{elbow + 8}" fill="none" stroke="{robe_dark}" stroke-width="2.500" stroke-linecap="round" opacity=".6"/>'
    return both_sides(arm), both_sides(fold)


def person(look, female, key="", mood=REST, only_head=False, hem=HEM, arms_up=None):
    """`look` is a rank or a role. The key keeps the paints apart where several people stand in one drawing. The robe
    reaches down to its hem. Who cheers has his arms up, by 0 to 3.

    A head alone covers that of the whole figure: that is how a figure's face moves.
    """
    robe, robe_dark, collar, man_hat, woman_hat = RANKS.get(look) or ROLES[look]
    rank = look if look in RANKS else 5
    behind, above = HATS[woman_hat if female else man_hat]
    cloth = {"headcloth": ("#f4ead2", "#cdb98f"), "cap": ("#3f7f77", "#245650")}.get(man_hat, ("#ccc", "#999"))
    defs = f"""<defs>
<linearGradient id="robe" gradientUnits="userSpaceOnUse" x1="0" x2="0" y1="160" y2="{hem}"><stop stop-color="{robe}"/><stop offset="1" stop-color="{robe_dark}"/>
</linearGradient>
<linearGradient id="skin" x2="0" y2="1"><stop offset=".3" stop-color="#ffe6cc"/>
<stop offset="1" stop-color="#fbcba4"/></linearGradient>
<linearGradient id="cloth" x2="0" y2="1"><stop stop-color="{cloth[0]}"/><stop offset="1" stop-color="{cloth[1]}"/>
</linearGradient>
<linearGradient id="straw" x2="0" y2="1"><stop stop-color="#fbe09a"/><stop offset="1" stop-color="#d9a44c"/>
</linearGradient></defs>"""
    if female:
        back_hair = f'<path d="M44,88 C38,40 162,40 156,88 Q166,140 152,172 L48,172 Q34,140 44,88 Z" fill="{HAIR}"/>'
        fringe = (
            '<path d="M47,98 C42,44 158,44 153,98 Q148,78 134,70 Q112,78 100,62 Q88,78 66,70 Q52,78 47,98 Z"'
            f' fill="{HAIR}"/>'
        )
        ears = gem(47, 118, "#f4c35f", 4) + gem(153, 118, "#f4c35f", 4) if rank >= 5 else ""
    else:
        back_hair = f'<path d="M46,96 C40,44 160,44 154,96 Q156,112 146,122 L54,122 Q44,112 46,96 Z" fill="{HAIR}"/>'
        fringe = f'<path d="M49,96 C44,42 156,42 151,96 Q146,72 124,68 Q100,62 76,68 Q54,72 49,96 Z" fill="{HAIR}"/>'
        ears = (
            f'<g fill="{SKIN}" stroke="{SKIN_SHADE}" stroke-width="2"><circle cx="48" cy="104" r="9"/><circle cx="152"'
            ' cy="104" r="9"/></g>'
        )
    bearded = not female and look in (8, 9, 10, 11, "landlord")
    trim = (
        gold(
            f'<path d="M56,190 Q40,196 34,230 V{hem - 2} H22 V230 Q24,192 46,178 Z M144,190 Q160,196 166,230 V{hem - 2}'
            ' H178 V230 Q176,192 154,178 Z"/>'
        )
        if rank >= 9
        else ""
    )
    arms, folds = ("", "") if arms_up is None else raised_arms(robe_dark, collar, arms_up)
    body = f"""{arms}
<path d="M20,{hem} V232 C18,184 52,160 100,160 C148,160 182,184 180,232 V{hem} Z" fill="url(#robe)"/>{folds}{trim}
<path d="M84,138 H116 V160 Q100,176 84,160 Z" fill="{SKIN_SHADE}"/>
<path d="M132,163 L104,203 L95,191 L117,159 Z" fill="{collar}" stroke="#00000026" stroke-width="1.5"/>
<path d="M68,163 L106,216 L113,232 V{hem} H131 V232 L118,205 L83,159 Z" fill="{collar}" stroke="#00000026" stroke-width="1.5"/>"""
    drawing = (
        defs
        + ("" if only_head else f'<g filter="url(#raised)">{behind}{back_hair}{body}</g>')
        + f'<g>{ears}<g filter="url(#soft)">{face(female, bearded, mood)}</g>{fringe}{above}</g>'
    )
    return re.sub(r'(id="|url\(#)(robe|skin|cloth|straw)', rf"\1\2{key}", drawing)


def figure(rank, female, x, y, scale, key):
    return f'<g transform="translate({x},{y}) scale({scale})">{person(rank, female, key)}</g>'


LAP = 300  # the hem of who sits at a table: the table or the edge of the screen hides where he ends


def seated(drawing):
    """Width, height and drawing of a figure's frame at a table, where its middle lies near the left edge of the screen.

    The figure stands left of the middle: it must not reach the hand cards beside it. Its robe fills the frame downwards.
    """
    return 200, 230, f'<g transform="translate(27,52) scale(.6)">{drawing}</g>'
