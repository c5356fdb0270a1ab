"""The table itself. It reaches from the lower edge of the screen over two thirds of its height; the other players sit
behind it. Names and amounts stand on it in dark brown, so its felt is pale. The rings on it leave out the name of the hall.
"""
from drawing import save, title
from games.names import NAMES

edge = "M-30,500 V400 C36,56 205,4 667,4 C1129,4 1298,56 1364,400 V500 Z"
save(
    "game_table_center_base",
    1334,
    500,
    f"""<defs>
<radialGradient id="felt" gradientUnits="userSpaceOnUse" cx="667" cy="200" r="760" gradientTransform="matrix(1 0 0 .62 0 76)"><stop stop-color="#b9dcc6"/>
<stop offset=".55" stop-color="#8fc2ac"/><stop offset="1" stop-color="#5f9d8c"/></radialGradient>
<linearGradient id="wood" x2="0" y2="1"><stop stop-color="#8a4a28"/><stop offset="1" stop-color="#45200f"/></linearGradient>
<filter id="nap" x="0" y="0" width="100%" height="100%" color-interpolation-filters="sRGB"><feTurbulence type="fractalNoise" baseFrequency=".5 .8" numOctaves="2" seed="4"/>
<feColorMatrix values="0 0 0 0 1  0 0 0 0 1  0 0 0 0 1  0 .5 0 0 -.17"/></filter>
<clipPath id="top"><path d="{edge}"/></clipPath></defs>
<path d="{edge}" fill="#021a1a" opacity=".35" filter="url(#blur6)" transform="translate(0,-5)"/>
<path d="{edge}" fill="url(#wood)"/>
<path d="{edge}" fill="none" stroke="#d9985a" stroke-opacity=".7" stroke-width="2" transform="translate(0,1.500)"/>
<g transform="translate(0,20)"><path d="{edge}" fill="#2b1208" opacity=".6"/><path d="{edge}" fill="url(#gold-rim)" transform="translate(0,2)"/>
<path d="{edge}" fill="url(#felt)" transform="translate(0,5)"/>
<path d="{edge}" fill="none" stroke="#134a42" stroke-opacity=".35" stroke-width="22" filter="url(#blur6)" transform="translate(0,8)" clip-path="url(#top)"/></g>
<g clip-path="url(#top)"><rect y="44" width="1334" height="456" filter="url(#nap)" opacity=".22"/></g>
<linearGradient id="ring" gradientUnits="userSpaceOnUse" x1="337" x2="997"><stop stop-color="#2f7a68"/><stop offset=".27" stop-color="#2f7a68" stop-opacity="0"/>
<stop offset=".73" stop-color="#2f7a68" stop-opacity="0"/><stop offset="1" stop-color="#2f7a68"/></linearGradient>
<g fill="none" stroke="url(#ring)" stroke-opacity=".3"><path d="M120,500 C120,230 380,96 667,96 C954,96 1214,230 1214,500" stroke-width="2.500"/>
<path d="M136,500 C136,240 390,110 667,110 C944,110 1198,240 1198,500" stroke-width="1.300"/></g>""",
)
# The board along the front of the table, in its width.
save(
    "table_front",
    120,
    84,
    """<defs><linearGradient id="board" x2="0" y2="1"><stop stop-color="#f0d6a2"/><stop offset=".5" stop-color="#dfb87a"/><stop offset="1" stop-color="#b98748"/></linearGradient></defs>
<rect y="6" width="120" height="78" fill="url(#board)"/><path d="M0,7.500 H120" stroke="#fff3d0" stroke-width="3"/><path d="M0,4 H120" stroke="#6b3a1c" stroke-width="4"/>
<path d="M0,30 H120 M0,52 H120 M0,70 H120" stroke="#9a6a30" stroke-opacity=".16" stroke-width="1.500"/>""",
    stretch=True,
)
# The room below the lettering lifts it over the buttons of a turn.
for name, text in (("", "灯下棋牌"), ("_26", NAMES[26])):
    save(f"game_table_center_title{name}", 360, 164, title(text, 180, 60, 60, "#2f7a68", "#b4dac8"))
