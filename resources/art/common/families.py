"""Buttons, fields, sliders and whatever else comes in several states."""
from buttons import DISABLED, KEYS, key
from drawing import block, ring, save

def keys():
    sizes = {"": (220, 96, 26), "_wide": (320, 96, 26), "_small": (132, 76, 20)}
    for size, (width, height, radius) in sizes.items():
        for kind, colours in KEYS.items():
            name = f"btn_{kind}{size}"
            save(name, width, height, key(width, height, radius, colours, lift=6), stretch=True)
            save(name + "_pressed", width, height, key(width, height, radius, colours, lift=1, dim=0.1), stretch=True)
        save(f"btn_disabled{size}", width, height, key(width, height, radius, DISABLED, lift=3), stretch=True)
    # The number pads' keys: paper white, so that the digits speak.
    pad = ("url(#ivory)", "url(#sand-deep)", "#5f4a2e")
    for name, width in (("key", 132), ("key_narrow", 104)):
        save(name, width, 92, key(width, 92, 16, pad, lift=5), stretch=True)
        save(name + "_pressed", width, 92, key(width, 92, 16, pad, lift=1, dim=0.12), stretch=True)


# Signs of the round buttons, drawn as lines around the middle (0, 0).
SIGNS = {
    "close": "M-13,-13 L13,13 M13,-13 L-13,13",
    "back": "M6,-16 L-10,0 L6,16",
    "forward": "M-6,-16 L10,0 L-6,16",
    "up": "M-16,7 L0,-9 L16,7",
    "down": "M-16,-7 L0,9 L16,-7",
    "add": "M-15,0 H15 M0,-15 V15",
    "minus": "M-15,0 H15",
    "refresh": "M14.5,-6 A16,16 0 1 0 16,3 M16,-17 V-5 H4",
    "more": "M-14,0 h.1 M0,0 h.1 M14,0 h.1",
    "round": "",
}


def round_buttons():
    for name, sign in SIGNS.items():
        states = {"": (0, 0), "_pressed": (2, 0.25)}
        if name in ("back", "forward"):  # there may be nowhere to go
            states["_disabled"] = (2, 0)
        for state, (drop, dim) in states.items():
            body = f"""
<g transform="translate(44,{42 + drop})"{' opacity=".4"' if state == "_disabled" else ""}>
  <g filter="url(#near-shadow)"><circle r="36" fill="url(#gold-rim)"/></g>
  <circle r="32.5" fill="url(#lacquer)"/>
  <circle r="31.5" fill="none" stroke="#1a0905" stroke-opacity=".6" stroke-width="2"/>
  <path d="M-27,-12 A29.5,29.5 0 0 1 27,-12" fill="none" stroke="#ffdfae" stroke-opacity=".35" stroke-width="2" stroke-linecap="round"/>
  <g fill="none" stroke-linecap="round" stroke-linejoin="round" stroke-width="{8 if name == 'more' else 6.5}">
    <path d="{sign}" stroke="#1a0804" stroke-opacity=".65" transform="translate(0,2.5)"/>
<path d="{sign}" stroke="#ffe7b3"/>
  </g>
  <circle r="36" fill="#140500" opacity="{dim}"/>
</g>"""
            save(f"btn_{name}{state}", 88, 88, body)


def boxes():
    frame = (
        '<g filter="url(#sunk)">' + block(6, 6, 44, 44, 11, "#f2e4c6") + "</g>" + ring(5, 5, 46, 46, 12, "#a8824a", 2.5)
    )
    tick = """<g fill="none" stroke-linecap="round" stroke-linejoin="round" stroke-width="8">
<path d="M16,29 L25,38 L43,15" stroke="#0b3f3c" stroke-opacity=".35" transform="translate(0,2)"/>
<path d="M16,29 L25,38 L43,15" stroke="url(#teal)"/></g>"""
    for name, drawing in (("off", frame), ("on", frame + tick), ("disabled", f'<g opacity=".45">{frame}</g>')):
        save("checkbox_" + name, 88, 88, f'<g transform="translate(16,16)">{drawing}</g>')  # room for a thumb

    for state, fill, x in (("off", "#b5a588", 26), ("on", "url(#teal)", 70)):
        save(
            f"switch_{state}",
            96,
            56,
            f"""
<g filter="url(#sunk)">{block(4, 8, 88, 40, 20, fill)}</g>{ring(3.5, 7.5, 89, 41, 20.5, "#3d2a17", 1.5, 'opacity=".5"')}
<g filter="url(#raised)"><circle cx="{x}" cy="28" r="19" fill="url(#ivory)"/></g>""",
        )

    for state in ("off", "on"):
        dot = '<g filter="url(#raised)"><circle cx="28" cy="28" r="11" fill="url(#teal)"/></g>' if state == "on" else ""
        save(
            f"radio_{state}",
            56,
            56,
            f"""<g filter="url(#sunk)"><circle cx="28" cy="28" r="21" fill="#f2e4c6"/></g>
<circle cx="28" cy="28" r="21.5" fill="none" stroke="#a8824a" stroke-width="2.5"/>{dot}""",
        )


def fields():
    paper = '<g filter="url(#sunk)">' + block(2, 2, 92, 68, 16, "#fffdf6") + "</g>"
    save("input", 96, 72, paper + ring(1, 1, 94, 70, 17, "#c2a473", 2), stretch=True)
    save("input_active", 96, 72, paper + ring(1, 1, 94, 70, 17, "#dd9a36", 3), stretch=True)
    dark = '<g filter="url(#sunk)">' + block(2, 2, 92, 68, 16, "#04191a", 'fill-opacity=".55"') + "</g>"
    save("input_dark", 96, 72, dark + ring(1, 1, 94, 70, 17, "#d8b272", 1.5, 'opacity=".55"'), stretch=True)


def bars():
    """Tracks and their fillings: the filling lies exactly on the track."""
    for size, width in {"": 66, "_wide": 640}.items():
        track = '<g filter="url(#sunk)">' + block(1, 1, width - 2, 26, 13, "#3a2417") + "</g>"
        save(
            "progress_track" + size,
            width,
            28,
            track + ring(0.5, 0.5, width - 1, 27, 13.5, "#c99a55", 1.2, 'opacity=".7"'),
            stretch=True,
        )
        for name, fill in (("", "gold"), ("_teal", "teal"), ("_red", "red")):
            save(
                "progress_fill" + name + size,
                width,
                28,
                block(4, 4, width - 8, 20, 10, f"url(#{fill})")
                + block(9, 6, width - 18, 6, 3, "#fff", 'opacity=".35"'),
                stretch=True,
            )
    save(
        "slider_bar",
        420,
        28,
        '<g filter="url(#sunk)">'
        + block(1, 4, 418, 20, 10, "#a98a5c")
        + "</g>"
        + ring(0.5, 3.5, 419, 21, 10.5, "#7a5a30", 1.2, 'opacity=".7"'),
        stretch=True,
    )
    thumb = """<g filter="url(#raised)"><circle cx="36" cy="36" r="25" fill="url(#gold)"/></g>
<circle cx="36" cy="36" r="15" fill="url(#ivory)"/>
<circle cx="36" cy="36" r="15" fill="none" stroke="#9a6422" stroke-opacity=".5" stroke-width="1.5"/>"""
    save("slider_thumb", 72, 72, thumb)
    save("slider_thumb_pressed", 72, 72, thumb + '<circle cx="36" cy="36" r="25" fill="#3a1800" opacity=".15"/>')
    save("scroll_thumb", 12, 40, block(2, 2, 8, 36, 4, "#8a6a42", 'opacity=".75"'), stretch=True)
    save("scroll_track", 12, 40, block(2, 2, 8, 36, 4, "#3a2417", 'opacity=".14"'), stretch=True)


def tabs():
    """Tabs stand on the upper edge of a panel, open at their foot."""
    save(
        "tab_on",
        180,
        76,
        (
            '<g filter="url(#raised)"><path d="M6,74 V24 A18,18 0 0 1 24,6 H156 A18,18 0 0 1 174,24 V74 Z"'
            ' fill="url(#gold)"/></g>'
        ),
        stretch=True,
    )
    save(
        "tab_off",
        180,
        76,
        """<path d="M6,74 V24 A18,18 0 0 1 24,6 H156 A18,18 0 0 1 174,24 V74 Z" fill="url(#lacquer)"/>
<path d="M7,74 V24 A17,17 0 0 1 24,7 H156 A17,17 0 0 1 173,24 V74" fill="none" stroke="#c99a55" stroke-opacity=".6" stroke-width="1.5"/>""",
        stretch=True,
    )


def tiles():
    """What an item of a grid lies on."""
    for name, paper in (("tile", "#fffdf7"), ("tile_pressed", "#ecdcbb")):
        save(
            name,
            130,
            118,
            '<g filter="url(#near-shadow)">'
            + block(5, 3, 120, 106, 16, paper)
            + "</g>"
            + ring(5, 3, 120, 106, 16, "#d9bd8b"),
            stretch=True,
        )


def page_end():
    """Lies over the end of a list that goes on there. It takes the colour of the ground."""
    save(
        "page_end",
        48,
        48,
        """<linearGradient id="fade" x2="0" y2="1"><stop stop-color="#fff" stop-opacity="0"/>
<stop offset=".85" stop-color="#fff"/></linearGradient><rect width="48" height="48" fill="url(#fade)"/>""",
        stretch=True,
    )


def dots():
    for name, fill in (("dot_on", "url(#gold)"), ("dot_off", "#20100a")):
        save(name, 20, 20, f'<circle cx="10" cy="10" r="6.5" fill="{fill}" stroke="#f2d59c" stroke-opacity=".5"/>')
    save(
        "dot_red",
        28,
        28,
        """<g filter="url(#raised)"><circle cx="14" cy="13" r="9" fill="url(#red)"/></g>
<circle cx="14" cy="13" r="9" fill="none" stroke="#fff3e0" stroke-width="2"/>""",
    )
    for name, width in (("badge", 40), ("badge_wide", 66)):
        save(
            name,
            width,
            40,
            '<g filter="url(#raised)">'
            + block(4, 3, width - 8, 32, 16, "url(#red)")
            + "</g>"
            + ring(4, 3, width - 8, 32, 16, "#fff3e0", 2),
            stretch=name == "badge_wide",
        )


keys()
round_buttons()
boxes()
fields()
bars()
tabs()
tiles()
page_end()
dots()
