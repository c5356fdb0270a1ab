"""Buttons and everything else that comes in several states."""
from drawing import block, ring, save

# kind: face, body below the face, colour of the outer line
BUTTONS = {
    "primary": ("url(#gold)", "url(#gold-deep)", "#6b3c10"),
    "secondary": ("url(#teal)", "url(#teal-deep)", "#0a3434"),
    "quiet": ("url(#sand)", "url(#sand-deep)", "#7a6243"),
    "danger": ("url(#red)", "url(#red-deep)", "#4a110d"),
}
DISABLED = ("url(#grey)", "url(#grey-deep)", "#6a6357")


def button(width, height, radius, colours, lift, dim=0.0):
    """A key that stands `lift` pixels above its base; a pressed one is nearly flush and a little darker."""
    face, body, line = colours
    left, top, wide, high = 4, 2, width - 8, height - 8
    drop = 5 - lift
    face_top, face_high = top + drop, high - 5
    return "\n".join([
        '<g filter="url(#shadow)">' + block(left, top + drop, wide, high - drop, radius, body) + "</g>",
        ring(left, top + drop, wide, high - drop, radius, line, 1.5, 'opacity=".55"'),
        block(left + 1, face_top + 1, wide - 2, face_high - 1, radius - 1, face),
        block(left + 5, face_top + 4, wide - 10, face_high * 0.42, radius - 5, "url(#shine)", 'opacity=".55"'),
        ring(left + 1.5, face_top + 1.5, wide - 3, face_high - 2, radius - 1.5, "url(#shine)", 1.8),
        block(left, face_top, wide, face_high, radius, "#2a0f00", f'opacity="{dim}"') if dim else "",
    ])


for size, (width, height, radius) in {"": (220, 96, 24), "_small": (128, 72, 18)}.items():
    insets = (radius + 12, radius + 8, radius + 12, radius + 12)
    for kind, colours in BUTTONS.items():
        name = f"btn_{kind}{size}"
        save(name, width, height, button(width, height, radius, colours, lift=5), insets)
        save(name + "_pressed", width, height, button(width, height, radius, colours, lift=1, dim=0.12), insets)
    save(f"btn_disabled{size}", width, height, button(width, height, radius, DISABLED, lift=3), insets)
