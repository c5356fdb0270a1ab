"""The landlord table: the buttons of a round with their lettering, marks, bubbles and panels.

Places and sizes follow the table's code: a caption lies in the middle of its button, and the start buttons leave room for
the digits that the code writes beside "x".
"""
from buttons import DISABLED, KEYS, key
from drawing import block, reuse, ring, save, title, words

ON_GOLD = ("#fffaf0", "#7a3a0c")
ON_TEAL = ("#fffaf0", "#0b4a47")
ON_SAND = ("#fffaf0", "#6a5133")
GOOD = ("url(#gold-pale)", "#8c241a")
CALM = ("#f3f7f2", "#28535a")
LINES = {"primary": ON_GOLD, "secondary": ON_TEAL, "quiet": ON_SAND}


def lettering(text, x, y, size, colours):
    """Lettering around its middle (x, y)."""
    return title(text, x, y + size * 0.36, size, *colours, family="Noto Sans CJK SC")


def caption(name, text, size, colours, room=1.0):
    width = round(size * (len(text) + 0.5) * room)
    height = round(size * 1.5)
    save(name, width, height, lettering(text, width / 2, height / 2, size, colours))


def game_key(name, kind, width, height, text="", size=0, pressed="_hover", disabled=False, blank=0):
    """A button as it rests and as it is pressed. `blank` is room above and below that still takes touches."""
    states = [("", KEYS[kind], 6, 0.0, LINES[kind]), (pressed, KEYS[kind], 1, 0.12, LINES[kind])]
    if disabled:
        states.append(("_disable", DISABLED, 3, 0.0, ("#f1ede4", "#6f685c")))
    for state, colours, lift, dim, letters in states:
        body = key(width, height, height * 0.3, colours, lift, dim)
        if text:
            body += lettering(text, width / 2, height / 2 - lift + 3, size, letters)
        save(name + state, width, height + 2 * blank, f'<g transform="translate(0,{blank})">{body}</g>')


def buttons():
    game_key("game_big_button", "primary", 256, 104)
    game_key("game_big_button_no", "secondary", 256, 104)
    game_key("game_s_button", "primary", 208, 90)
    game_key("game_s_button_no", "secondary", 208, 90)
    game_key("btn_double", "primary", 208, 90, "加倍", 42)
    game_key("btn_nodouble", "secondary", 208, 90, "不加倍", 42)
    game_key("gameb_chupai", "primary", 188, 90, "出牌", 42, disabled=True)
    game_key("gameb_tishi", "secondary", 188, 90, "提示", 42)
    game_key("gameb_buchu", "secondary", 188, 90, "不出", 42)
    game_key("btn_jixuyouxi", "primary", 232, 100, "继续游戏", 40, pressed="_s", blank=15)
    game_key("btn_xyyx", "secondary", 232, 100, "炫耀一下", 40, pressed="_s", blank=15)
    # What can be done after a hand, by the words of the hall's activities.
    for word, text in (("gift", "领礼包"), ("wheel", "转一转"), ("shop", "去商店")):
        game_key(f"btn_over_{word}", "secondary", 232, 100, text, 40, blank=15)
    for number, pressed in (("1", False), ("2", True)):
        body = key(256, 100, 30, KEYS["secondary"], 1 if pressed else 6, 0.12 if pressed else 0.0)
        save(f"btn_invite_friend{number}", 256, 100, body + lettering("邀请好友", 128, 52 if pressed else 47, 40, ON_TEAL))
    for name, text, colours in (
        ("jiaodizhu", "叫地主", ON_GOLD),
        ("qiangdizhu", "抢地主", ON_GOLD),
        ("bujiao", "不叫", ON_TEAL),
        ("buqiang", "不抢", ON_TEAL),
        ("quxiaotuoguan", "取消托管", ON_GOLD),
    ):
        caption(name, text, 42 if len(text) < 4 else 38, colours)
    caption("startgame", "开始游戏", 46, ON_GOLD)
    caption("mingpaistart", "明牌开始", 33, ON_TEAL)
    caption("mingpai", "明牌", 42, ON_TEAL)
    save("chengyi", 28, 40, cross(14, 20, 8, 5))
    # As high as the plate of the coins beside it. The rest of the frame takes touches.
    save(
        "btn_add_score",
        76,
        76,
        '<g filter="url(#raised)"><circle cx="38" cy="38" r="17" fill="url(#teal)"/></g><circle cx="38" cy="38" r="16.2"'
        ' fill="none" stroke="url(#edge-light)" stroke-width="1.6"/><path d="M38,29.500 V46.500 M29.500,38 H46.500" stroke="#fffaf0"'
        ' stroke-width="5" stroke-linecap="round"/>',
    )


def cross(x, y, arm, width, fill=ON_TEAL[0], line=ON_TEAL[1]):
    path = f"M{x - arm},{y - arm} L{x + arm},{y + arm} M{x + arm},{y - arm} L{x - arm},{y + arm}"
    return (
        f'<path d="{path}" stroke="{line}" stroke-width="{width + 6}" stroke-linecap="round"/><path d="{path}"'
        f' stroke="{fill}" stroke-width="{width}" stroke-linecap="round"/>'
    )


def answers():
    """What a seat did last: warm where it went for more, cool where it stood back."""
    for name, text, colours in (
        ("a_jiaodizhu", "叫地主", GOOD),
        ("a_qiangdizhu", "抢地主", GOOD),
        ("a_double", "加倍", GOOD),
        ("a_bujiao", "不叫", CALM),
        ("a_buqiang", "不抢", CALM),
        ("a_nodouble", "不加倍", CALM),
        ("a_buchu", "不出", CALM),
    ):
        # Who goes for more is heard louder. Three characters end beside the cards, within 150.
        if colours == CALM:
            caption(name, text, 42, colours)
        elif len(text) > 2:
            caption(name, text, 45, colours, room=0.95)
        else:
            caption(name, text, 48, colours)


def plays():
    """The names of plays stand on the lower edge of their cards. The table shows them at four fifths of their size."""
    for name, text in (("a_shunzi", "顺子"), ("a_liandui", "连对")):
        plate = (
            f'<g filter="url(#near-shadow)">{block(4, 3, 112, 50, 25, "url(#gold-rim)")}</g>'
            + block(6.2, 5.2, 107.6, 45.6, 22.8, "url(#lacquer)")
        )
        save(name, 120, 58, plate + words(text, 60, 40.5, 34, "#ffe7b3"))


def notices():
    """Over the hand, below its ranks and suits."""
    for name, text in (("noovercard", "要不起"), ("norules", "这样出牌不符合规则"), ("no_cards", "请先选牌")):
        width = 30 * len(text) + 56
        x = (560 - width) / 2
        plate = block(x, 10.5, width, 43, 21.5, "#03191b", 'fill-opacity=".86"') + ring(x, 10.5, width, 43, 21.5, "url(#gold-rim)", 1.5, 'opacity=".8"')
        save(name, 560, 64, plate + words(text, 280, 42.5, 29, "#ffe7b3"))


def seal():
    """On the cards that have ended a round: their player has played them all."""
    save(
        "card_done",
        52,
        52,
        '<g filter="url(#raised)"><circle cx="26" cy="25" r="22" fill="url(#gold-rim)"/><circle cx="26" cy="25" r="19.4" fill="#c8321f"/></g>'
        + words("完", 26, 35.5, 29, "#fff3d0"),
    )


def tail():
    """Points from a play to the hand from which it comes, as that of a speech bubble. Its left end lies under the cards."""
    save(
        "card_tail",
        56,
        46,
        '<g filter="url(#near-shadow)"><path d="M2,4 L51,22 L2,40 Z" fill="#fffdf6" stroke="#a58a52" stroke-width="2" stroke-linejoin="round"/></g>',
    )


def plates():
    """What numbers and names stand on, each for its ground. They stretch in their width."""
    save(
        "plate_lake",
        66,
        34,
        block(1, 1, 64, 32, 16, "#03191b", 'fill-opacity=".66"') + ring(1, 1, 64, 32, 16, "#9cc7bb", 1.2, 'opacity=".4"'),
        stretch=True,
    )
    save(
        "plate_wood",
        66,
        32,
        block(1, 2.2, 64, 29, 14.5, "#fff3d0", 'fill-opacity=".5"') + f'<g filter="url(#sunk)">{block(1, 1, 64, 29, 14.5, "#4a2816")}</g>',
        stretch=True,
    )
    for name, fill in (("plate_cards", "url(#lacquer)"), ("plate_alarm", "#d8331f")):
        save(
            name,
            66,
            46,
            block(1, 5, 64, 40, 20, "#03191b", 'fill-opacity=".14"')
            + block(2, 5.5, 62, 38, 19, "#03191b", 'fill-opacity=".22"')
            + block(2, 4, 62, 38, 19, "url(#gold-rim)")
            + block(4, 6, 58, 34, 17, fill),
            stretch=True,
        )
    # Over the hand while the table plays for the player.
    save(
        "auto_strip",
        120,
        226,
        """<defs><linearGradient id="dusk" x2="0" y2="1"><stop stop-color="#03191b" stop-opacity=".55"/><stop offset="1" stop-color="#03191b" stop-opacity=".78"/></linearGradient></defs>
<rect width="120" height="226" fill="url(#dusk)"/><path d="M0,1.500 H120" stroke="#f4c35f" stroke-opacity=".7" stroke-width="2"/>""",
        stretch=True,
    )
    save(
        "turn_halo",
        280,
        280,
        """<defs><radialGradient id="halo"><stop stop-color="#fff3c8"/><stop offset=".48" stop-color="#ffdf84" stop-opacity=".96"/>
<stop offset=".74" stop-color="#ffc94f" stop-opacity=".5"/><stop offset="1" stop-color="#ffb83a" stop-opacity="0"/></radialGradient></defs><circle cx="140" cy="140" r="140" fill="url(#halo)"/>""",
    )


def marks():
    # The table hangs its frame a little lower than the amount beside it.
    save("gamecoin", 44, 68, reuse("common/coin", 0, 0, 1))
    for name in ("gift", "wheel", "shop"):
        save(f"btn_over_icon_{name}", 160, 160, reuse(f"icons/{name}", 8, 8, 1.5))
    # Ready: a raised hand on a seal of gold.
    fingers = "".join(
        f'<rect x="{x}" y="{y}" width="9.500" height="{h}" rx="4.700" transform="rotate({turn} {x + 5} 54)"/>'
        for x, y, h, turn in ((23, 19, 34, -12), (33, 14, 38, -3), (43, 15, 38, 5), (52, 21, 32, 14))
    )
    hand = f'{fingers}<rect x="23" y="40" width="38" height="30" rx="13"/><path d="M25,62 L13,47 Q9,41 14,38 Q19,36 23,41 L32,51 Z"/>'
    save(
        "hand",
        84,
        124,  # the name stands below it
        f"""<g transform="translate(6,0) scale(.86)"><g filter="url(#raised)"><circle cx="42" cy="43" r="37" fill="url(#gold)"/></g><circle cx="42" cy="43" r="32" fill="url(#teal)"/>
<g transform="translate(3,-1)"><g fill="#7a3a0c" stroke="#7a3a0c" stroke-width="5" stroke-linejoin="round">{hand}</g><g fill="#ffe6cc">{hand}</g></g>"""
        + lettering("准备", 42, 76, 26, GOOD)
        + "</g>",
    )
    # The code writes the factor of the bottom cards into the left half, in the same brick red.
    star = "".join(f"{'L' if i else 'M'}{34 + (31 if i % 2 else 25) * c:.1f},{29 + (26 if i % 2 else 20.5) * s:.1f} " for i, (c, s) in enumerate(points(24)))
    save(
        "dipaibet",
        70,
        60,
        f'<g filter="url(#raised)"><path d="{star}Z" fill="url(#gold-pale)" stroke="#b8392f" stroke-width="1.600" stroke-linejoin="round"/></g>'
        + f'<g transform="rotate(-25 42 27)">{words("倍", 44, 36, 23, "#b8392f")}</g>',
    )
    save(
        "tuoguanjiqiren",
        150,
        130,
        """<g filter="url(#raised)"><path d="M75,26 V12" stroke="#8d5a1f" stroke-width="5"/><circle cx="75" cy="10" r="8" fill="url(#red)"/>
<rect x="22" y="50" width="14" height="34" rx="7" fill="url(#gold-deep)"/><rect x="114" y="50" width="14" height="34" rx="7" fill="url(#gold-deep)"/>
<path d="M48,100 H102 L112,130 H38 Z" fill="url(#teal)"/><rect x="30" y="24" width="90" height="78" rx="26" fill="url(#ivory)"/></g>
<rect x="42" y="40" width="66" height="42" rx="18" fill="#12373a"/><g fill="none" stroke="#8ff0d8" stroke-width="6" stroke-linecap="round"><path d="M54,62 q7,-9 14,0 M82,62 q7,-9 14,0"/></g>
<path d="M66,91 H84" stroke="#c2a473" stroke-width="4" stroke-linecap="round"/><circle cx="75" cy="117" r="7" fill="url(#gold)"/>""",
    )


def points(count):
    import math

    return [(math.cos(2 * math.pi * i / count), math.sin(2 * math.pi * i / count)) for i in range(count)]


def bubbles():
    """What a player says. It is as wide as its words, and its tail stays as it is."""
    for name, tail in (("msg_tipbg", "M40,88 Q36,104 18,110 Q44,112 66,90 Z"), ("msg_tipbg_right", "M210,88 Q214,104 232,110 Q206,112 184,90 Z")):
        save(
            name,
            250,
            112,
            f'<g filter="url(#near-shadow)"><path d="{tail}" fill="#f4e8ce"/>{block(3, 3, 244, 90, 20, "url(#ivory)")}</g>'
            + ring(3, 3, 244, 90, 20, "#c99a55", 2, 'opacity=".7"'),
            stretch=True,
        )


def readings():
    """The choice between readings of a play with wildcards: the panel, and what the rows of cards lie on."""
    save(
        "paixunbg",
        700,
        330,
        '<g filter="url(#near-shadow)">' + block(6, 4, 688, 318, 34, "url(#lacquer)") + "</g>" + ring(6, 4, 688, 318, 34, "url(#gold-rim)", 3),
        stretch=True,
    )
    save("paixunbg1", 656, 206, block(0, 0, 656, 206, 22, "#04191a", 'fill-opacity=".38"') + ring(0, 0, 656, 206, 22, "#d8b272", 1.5, 'opacity=".5"'), stretch=True)
    save("pai_s", 120, 93, block(2, 2, 116, 89, 8, "#ffdf94", 'fill-opacity=".25"') + ring(1, 1, 118, 91, 9, "#ffc94d", 5), stretch=True)
    caption("xuanzepaixing", "请选择牌型", 40, GOOD)


def calls():
    """A voice call with the table: off, and the three pictures of a running one."""
    base = '<g filter="url(#near-shadow)"><circle cx="44" cy="42" r="34" fill="url(#gold-rim)"/></g><circle cx="44" cy="42" r="30.500" fill="url(#{})"/>'
    phone = (
        '<path d="M30,28 q6,-6 10,2 l2,5 q1,4 -3,6 q3,8 11,11 q2,-4 6,-3 l5,2 q8,4 2,10 q-7,7 -19,0 q-14,-8 -18,-20 q-1,-8 4,-13 Z"'
        ' fill="#fff3da"/>'
    )
    waves = ['<path d="M50,32 q5,3 5,9"/>', '<path d="M53,25 q11,5 11,17"/>', ""]
    save("btn_voicecall", 88, 88, base.format("lacquer") + phone)
    for frame in range(3):
        arcs = "".join(waves[:frame])
        save(f"icon_voicecall{frame}", 88, 88, base.format("teal") + phone + f'<g fill="none" stroke="#ffe7b3" stroke-width="4.500" stroke-linecap="round">{arcs}</g>')
    save(
        "icon_finger",
        72,
        78,
        """<g filter="url(#raised)"><path d="M12,8 Q18,2 24,9 L38,30 Q44,24 49,31 Q56,27 60,35 Q68,34 68,44 L69,58 Q68,74 52,75 L40,75 Q32,74 26,66 L10,50 Q7,43 14,42 L25,45 L10,17 Q8,12 12,8 Z" fill="#ffe0c2" stroke="#7a3a0c" stroke-width="2.500" stroke-linejoin="round"/>
</g><path d="M38,30 l5,10 M49,31 l4,9 M60,35 l3,8" stroke="#c98a5e" stroke-width="2.500" stroke-linecap="round"/>""",
    )


buttons()
answers()
plays()
notices()
seal()
tail()
plates()
marks()
bubbles()
readings()
calls()
