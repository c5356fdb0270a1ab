"""What is told of a player at the landlord table, and the tip that a score fits no room. Rarely seen: whoever shows it loads
the sheet."""
from drawing import block, ring, save, title
from portrait import Mood, person


def head(name, mood):
    save(name, 100, 100, f'<g transform="translate(3,-2) scale(.47)">{person("peasant", False, mood=mood, only_head=True)}</g>')


for number, mood in enumerate((Mood("happy", "grin", 0.5), Mood("happy", "laugh", 1)), 1):
    head(f"smile{number}", mood)
for number, steps in enumerate((0, 1, 2, 3), 1):
    head(f"cry{number}", Mood("shut" if steps > 1 else "sad", "sob" if steps else "sad", -1, steps))

# Both are shown smaller than they are, the panel by half.
save("tab_bk", 1000, 640, block(0, 0, 1000, 640, 44, "url(#ivory)") + ring(0, 0, 1000, 640, 44, "url(#gold-rim)", 10))
save(
    "block_zone_cell1",
    340,
    230,
    '<g filter="url(#near-shadow)">' + block(6, 4, 328, 218, 30, "url(#ivory)") + "</g>" + ring(6, 4, 328, 218, 30, "url(#gold-rim)", 3),
)
for name, text in (("minscore", "金币不够"), ("maxscore", "金币太多")):
    save(name, 230, 70, title(text, 115, 52, 48, "#fffaf0", "#7a3a0c", "Noto Sans CJK SC"))
