"""The keys that the hall and its tables share."""
from drawing import block, ring

# kind: face, body that shows below the face, outer line
KEYS = {
    "primary": ("url(#gold)", "url(#gold-deep)", "#5b3009"),
    "secondary": ("url(#teal)", "url(#teal-deep)", "#062b2b"),
    "quiet": ("url(#sand)", "url(#sand-deep)", "#5f4a2e"),
    "danger": ("url(#red)", "url(#red-deep)", "#3c0d0a"),
}
DISABLED = ("url(#grey)", "url(#grey-deep)", "#565044")


def key(width, height, radius, colours, lift, dim=0.0):
    """A key that stands `lift` pixels above its base; a pressed one is nearly flush and a little darker.

    It keeps as much room above as its shadow takes below: the text in the middle of the frame is in that of the key.
    """
    face, body, line = colours
    left, top, wide, high = 5, 7, width - 10, height - 14
    drop = 6 - lift
    face_top, face_high = top + drop, high - 6
    return "\n".join(
        [
            '<g filter="url(#near-shadow)">' + block(left, top + drop, wide, high - drop, radius, body) + "</g>",
            block(left, face_top, wide, face_high, radius, face),
            # light on the upper edge, warmth coming back from the table at the lower one
            ring(left + 1, face_top + 1, wide - 2, face_high - 2, radius - 1, "url(#edge-light)", 2),
            block(left + 8, face_top + 5, wide - 16, face_high * 0.36, radius - 8, "url(#shine)", 'opacity=".3"'),
            ring(left - 0.5, top + drop - 0.5, wide + 1, high - drop + 1, radius + 0.5, line, 1, 'opacity=".6"'),
            block(left, face_top, wide, face_high, radius, "#2a0f00", f'opacity="{dim}"') if dim else "",
        ]
    )
