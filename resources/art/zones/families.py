"""The cards of the zones, and those of the room menu."""
from deck import DEFS
from drawing import GROUNDS, reuse, save, title, words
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


# What can be done with rooms: ground, picture, title and a line about it.
ROOM_MENU = {
    "create": (
        "amber",
        lambda: reuse("icons/room", 74, 54, 1.58),
        "创建房间",
        "定局数 · 定底分",
    ),
    "join": (
        "teal",
        lambda: figure(1, True, 2, 70, 0.8, "a") + figure(5, False, 118, 70, 0.8, "b"),
        "加入房间",
        "输入六位房间号",
    ),
    "list": (
        "wine",
        lambda: reuse("icons/record", 74, 54, 1.58),
        "我的房间",
        "继续没打完的局",
    ),
}


def draw_card(name, ground, illustration, more=""):
    """A card with room for its figures on the dark foot."""
    light, deep = GROUNDS[ground]
    rays = "".join(
        f'<path d="M150,120 L108,-260 L192,-260 Z" transform="rotate({turn} 150 120)"/>' for turn in range(0, 360, 30)
    )
    save(
        name,
        300,
        440,
        f"""{DEFS}
<defs><radialGradient id="ground" cx=".5" cy=".28" r=".8"><stop stop-color="{light}"/>
<stop offset="1" stop-color="{deep}"/></radialGradient>
<clipPath id="card"><rect x="8" y="6" width="284" height="422" rx="26"/></clipPath></defs>
<g filter="url(#near-shadow)"><rect x="6" y="4" width="288" height="426" rx="28" fill="url(#gold-rim)"/></g>
<g clip-path="url(#card)"><rect width="300" height="440" fill="url(#ground)"/><g fill="#fff" opacity=".06">{rays}</g>
{illustration}
<path d="M0,232 Q150,206 300,232 V440 H0 Z" fill="{deep}"/>
<path d="M0,232 Q150,206 300,232" fill="none" stroke="url(#gold)" stroke-width="4"/>{more}</g>
<rect x="9.500" y="7.500" width="281" height="419" rx="24.500" fill="none" stroke="#fff3d0" stroke-opacity=".35" stroke-width="1.500"/>""",
    )


for kind, (name, ground, illustration) in ZONES.items():
    draw_card(f"zone_card_{kind}", ground, illustration())
    save(f"zone_name_{kind}", 240, 72, DEFS + title(name, 120, 54, 50))

for action, (ground, illustration, name, line) in ROOM_MENU.items():
    text = title(name, 150, 318, 50) + words(line, 150, 376, 25, "#fff3da")
    draw_card(f"room_menu_{action}", ground, illustration(), text)
