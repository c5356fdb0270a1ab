"""The players' figures by rank and sex: a half figure for the table, a portrait for lists."""
from drawing import save
from portrait import LAP, RANKS, person, seated

# The ground of the portraits warms up with the rank.
GROUNDS = [
    "#9fb59a",
    "#8fb3a2",
    "#7fb0ad",
    "#86a7b8",
    "#7f9fc4",
    "#8d93c9",
    "#a98cc4",
    "#c48ca6",
    "#d98f7c",
    "#e2a35f",
    "#f0b93f",
]

for rank in RANKS:
    for word, female in (("nan", False), ("nv", True)):
        figure = person(rank, female)
        save(f"level_{rank}_{word}", *seated(person(rank, female, hem=LAP)))
        ground = GROUNDS[rank - 1]
        save(
            f"icon_level_{rank}_{word}",
            128,
            128,
            f"""<defs><radialGradient id="ground" cy=".35" r=".8"><stop stop-color="#fff6dc"/>
<stop offset="1" stop-color="{ground}"/></radialGradient>
<clipPath id="card"><rect width="128" height="128" rx="18"/></clipPath></defs>
<g clip-path="url(#card)"><rect width="128" height="128" fill="url(#ground)"/>
<g transform="translate(8,12) scale(.56)">{figure}</g></g>""",
        )
