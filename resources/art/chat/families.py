"""Bubbles of the chat. Their middle is at (89, 30): what stretches lies there, and the corner that points to the writer
stands in the upper left or right part."""
from drawing import save

WIDTH, HEIGHT = 112, 52
EDGE = 10  # the room of the pointing corner


def bubble(name, fill, line, is_own):
    """A round box whose upper corner points to the writer, at the left or at the right."""
    left, right, top, bottom, radius = EDGE, WIDTH - 3, 2, HEIGHT - 4, 14
    path = (
        f"M{left + radius},{top} H{right - radius} Q{right},{top} {right},{top + radius} V{bottom - radius}"
        f" Q{right},{bottom} {right - radius},{bottom} H{left + radius} Q{left},{bottom} {left},{bottom - radius}"
        f" V27 L1,20 L{left},14 Q{left + 1},{top} {left + radius},{top} Z"
    )
    mirror = f' transform="translate({WIDTH},0) scale(-1,1)"' if is_own else ""
    save(
        name,
        WIDTH,
        HEIGHT,
        f'<g{mirror}><path d="{path}" fill="#3a1500" fill-opacity=".16" transform="translate(0,2)"/>'
        f'<path d="{path}" fill="{fill}" stroke="{line}" stroke-width="1.5" stroke-linejoin="round"/></g>',
    )


# Lies over a picture and rounds its corners: outside the line it is the chat's own ground.
save(
    "picture_rim",
    66,
    66,
    """<path d="M0,0 H66 V66 H0 Z M19,1 Q1,1 1,19 V47 Q1,65 19,65 H47 Q65,65 65,47 V19 Q65,1 47,1 Z"
 fill="#fffdf7" fill-rule="evenodd"/><rect x="2" y="2" width="62" height="62" rx="17" fill="none" stroke="#dcc193" stroke-width="2"/>""",
    stretch=True,
)
bubble("bubble_other", "#fffdf7", "#dcc193", False)
bubble("bubble_own", "#d4eee0", "#86c2ab", True)
