"""What the rooms of friends need: the marks of the form, the pictures of the rows, and the ways out of a room."""
from buttons import KEYS, key
from drawing import block, reuse, ring, save, words

BOX = '<g filter="url(#sunk)">' + block(4, 4, 36, 36, 9, "#f2e4c6") + "</g>" + ring(3, 3, 38, 38, 10, "#a8824a", 2.5)
TICK = """<g fill="none" stroke-linecap="round" stroke-linejoin="round" stroke-width="7">
<path d="M12,23 L19,31 L34,12" stroke="#0b3f3c" stroke-opacity=".35" transform="translate(0,2)"/>
<path d="M12,23 L19,31 L34,12" stroke="url(#teal)"/></g>"""
CIRCLE = """<g filter="url(#sunk)"><circle cx="22" cy="22" r="18" fill="#f2e4c6"/></g>
<circle cx="22" cy="22" r="18.500" fill="none" stroke="#a8824a" stroke-width="2.500"/>"""
DOT = '<g filter="url(#raised)"><circle cx="22" cy="22" r="10" fill="url(#teal)"/></g>'

# Many values of a field can be chosen, or one.
save("icon_cr_checkbox_much", 44, 44, BOX)
save("icon_cr_checkbox_much_s", 44, 44, BOX + TICK)
save("icon_cr_checkbox_one", 44, 44, CIRCLE)
save("icon_cr_checkbox_one_s", 44, 44, CIRCLE + DOT)

# The games that the form offers, and the chosen one.
for state, face, edge, width in (("", "#fffdf7", "#e0c89c", 1.5), ("_selected", "#ffefc9", "#dd9a36", 2.5)):
    save(f"room_game{state}", 204, 84, block(2, 2, 200, 80, 14, face) + ring(2, 2, 200, 80, 14, edge, width))

# By game.
save("icon_friend_cell_1", 96, 96, reuse("icons/room", 0, 0, 1))
save("icon_friend_cell_2", 96, 96, reuse("icons/icon_game_bean", 0, 0, 1))

# An owner ends his room, others leave it.
for name, text in (("remove", "解散"), ("exit", "退出")):
    for state, lift in (("", 6), ("_pressed", 2)):
        face = key(132, 76, 20, KEYS["quiet"], lift, 0.12 if state else 0)
        save(f"btn_room_{name}{state}", 132, 76, face + words(text, 66, 50 if state else 48, 28, "#4a2f1e"))
