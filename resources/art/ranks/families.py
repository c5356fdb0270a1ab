"""What rankings and levels need: the medals of the first three, and the way from the first level to the last."""
from drawing import block, ring, save, words

# light, deep, line, and the ribbon's red
MEDALS = {
    1: ("#fff3c0", "#e39c2c", "#8d5312", "#c8402d"),
    2: ("#ffffff", "#9fb0bd", "#54646f", "#3b7f9b"),
    3: ("#f9d0a8", "#b96a37", "#6d3514", "#7b6a3a"),
}
CROWN = "M-17,9 L-21,-9 L-10,-2 L0,-15 L10,-2 L21,-9 L17,9 Z"

for place, (light, deep, line, ribbon) in MEDALS.items():
    save(
        f"icon_rank{place}",
        72,
        80,
        f"""<defs><linearGradient id="metal" x2="0" y2="1"><stop stop-color="{light}"/><stop offset="1" stop-color="{deep}"/>
</linearGradient></defs>
<path d="M22,52 L14,76 L26,71 L34,78 L36,60 L38,78 L46,71 L58,76 L50,52 Z" fill="{ribbon}"/>
<g filter="url(#raised)"><path d="{CROWN}" transform="translate(36,17)" fill="url(#metal)" stroke="{line}" stroke-width="1.500" stroke-linejoin="round"/>
<circle cx="36" cy="44" r="24" fill="url(#metal)"/></g>
<circle cx="36" cy="44" r="24" fill="none" stroke="{line}" stroke-width="1.500"/>
<circle cx="36" cy="44" r="18.500" fill="{deep}" fill-opacity=".35" stroke="{line}" stroke-opacity=".45" stroke-width="1.200"/>
{words(place, 36, 54, 28, "#fffdf4", f'stroke="{line}" stroke-width="5" stroke-linejoin="round" paint-order="stroke"')}
<path d="M17,36 A21,21 0 0 1 55,36" fill="none" stroke="#fff" stroke-opacity=".55" stroke-width="2.500" stroke-linecap="round"/>""",
    )

LEVELS = 11
STEP = 93  # as far apart as the figures above the line
EDGE = 35


def knot(level, reached):
    x = EDGE + STEP * (level - 1)
    newest = level == reached
    radius = 25 if newest else 19
    paint = "url(#gold)" if level <= reached else "#8a765c"
    ink = "#5b3009" if level <= reached else "#f0e4cc"
    edge = "#8d5a1f" if level <= reached else "#5f4a2e"
    return f"""<g filter="url(#near-shadow)"><circle cx="{x}" cy="30" r="{radius}" fill="{paint}"/></g>
<circle cx="{x}" cy="30" r="{radius - 1}" fill="none" stroke="{edge}" stroke-width="2"/>
{words(level, x, 30 + (10 if newest else 8), 27 if newest else 21, ink)}"""


for reached in range(1, LEVELS + 1):
    length = STEP * (LEVELS - 1)
    save(
        f"level_line_{reached}",
        length + 2 * EDGE,
        64,
        '<g filter="url(#sunk)">'
        + block(EDGE, 22, length, 16, 8, "#c9b48e")
        + "</g>"
        + ring(EDGE, 22, length, 16, 8, "#8b7251", 1.5)
        + block(EDGE, 24, STEP * (reached - 1), 12, 6, "url(#gold)")
        + "".join(knot(level, reached) for level in range(1, LEVELS + 1)),
    )
