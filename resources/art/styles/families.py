"""Small pictures of the backgrounds that the hall offers. The lake looks as in pictures/bg/lake_*.jpg.svg."""
from drawing import save

LIGHTS = {
    "evening": "1 0 0 0 0  0 1 0 0 0  0 0 1 0 0  0 0 0 1 0",
    "dawn": "1.05 .1 0 0 .09  .05 .82 .05 0 .03  .12 .05 .86 0 .08  0 0 0 1 0",
    "night": ".48 .05 .05 0 -.02  .05 .5 .1 0 0  .1 .12 .86 0 .08  0 0 0 1 0",
    "autumn": "1.12 .3 0 0 .04  .16 .78 0 0 0  0 .16 .42 0 0  0 0 0 1 0",
}

for name, matrix in LIGHTS.items():
    save(
        f"style_{name}",
        300,
        300,
        f"""<xi:include href="scene.svg"/>
<defs><clipPath id="frame"><rect x="6" y="6" width="288" height="288" rx="22"/></clipPath>
<filter id="light" x="0" y="0" width="1" height="1" color-interpolation-filters="sRGB"><feColorMatrix values="{matrix}"/></filter></defs>
<g filter="url(#light)"><g clip-path="url(#frame)"><use href="#scene" transform="translate(-160,-12) scale(.42)"/></g></g>
<rect x="7" y="7" width="286" height="286" rx="21" fill="none" stroke="url(#gold-rim)" stroke-width="4"/>""",
    )
