"""The cards of the zones."""
from deck import DEFS
from drawing import GROUNDS, reuse, save, title
from portrait import figure

# zone kind: name, ground, who plays there
ZONES = {
    -2: ("比赛场", "violet", lambda: reuse("icons/match", 92, 66, 1.5)),
    -1: ("好友房", "teal", lambda: figure(1, True, 2, 70, 0.8, "a") + figure(5, False, 118, 70, 0.8, "b")),
    0: ("自由场", "green", lambda: figure(2, False, 42, 42, 1.15, "a")),
    1: ("新手场", "moss", lambda: figure(2, False, 42, 42, 1.15, "a")),
    2: ("普通场", "blue", lambda: figure(5, True, 42, 42, 1.15, "a")),
    3: ("高手场", "red", lambda: figure(8, False, 42, 42, 1.15, "a")),
    4: ("大师场", "amber", lambda: figure(9, True, 42, 42, 1.15, "a")),
    5: ("富豪场", "wine", lambda: figure(10, False, 42, 42, 1.15, "a")),
    6: ("至尊场", "violet", lambda: figure(11, True, 42, 42, 1.15, "a")),
}


def zone_cards():
    """The card of a zone, with room for its figures on the dark foot, and the zone's name on its own."""
    for kind, (name, ground, illustration) in ZONES.items():
        light, deep = GROUNDS[ground]
        rays = "".join(
            f'<path d="M150,120 L108,-260 L192,-260 Z" transform="rotate({turn} 150 120)"/>'
            for turn in range(0, 360, 30)
        )
        save(
            f"zone_card_{kind}",
            300,
            440,
            f"""{DEFS}
<defs><radialGradient id="ground" cx=".5" cy=".28" r=".8"><stop stop-color="{light}"/>
<stop offset="1" stop-color="{deep}"/></radialGradient>
<clipPath id="card"><rect x="8" y="6" width="284" height="422" rx="26"/></clipPath></defs>
<g filter="url(#near-shadow)"><rect x="6" y="4" width="288" height="426" rx="28" fill="url(#gold-rim)"/></g>
<g clip-path="url(#card)"><rect width="300" height="440" fill="url(#ground)"/><g fill="#fff" opacity=".06">{rays}</g>
{illustration()}
<path d="M0,232 Q150,206 300,232 V440 H0 Z" fill="{deep}"/>
<path d="M0,232 Q150,206 300,232" fill="none" stroke="url(#gold)" stroke-width="4"/></g>
<rect x="9.500" y="7.500" width="281" height="419" rx="24.500" fill="none" stroke="#fff3d0" stroke-opacity=".35" stroke-width="1.500"/>""",
        )
        save(f"zone_name_{kind}", 240, 72, DEFS + title(name, 120, 54, 50))


zone_cards()
