"""The faces that a gang makes in each state of its player, as weights of its blend shapes."""

# state: ({shape: weight}, whether it blinks)
PRESETS = {
    "home": ({"mouth_corner_up": 50, "eyeblow_smile": 40}, True),
    "idle": ({}, True),
    "aim": ({"eye_angry": 60, "eyeblow_angry": 70, "mouth_small": 50}, True),
    "dash": ({"eyeblow_angry": 40, "mouth_open": 35}, True),
    "damage": ({"eye_close_R": 100, "eye_close_L": 100, "eyeblow_sad": 90, "mouth_corner_down": 90, "mouth_open": 70},
               False),
    "stunAndDead": ({"eye_surprise": 80, "eyeball_pupil": 80, "eyeblow_sad": 100, "mouth_corner_down": 70,
                     "mouth_small": 40},
                    False),
    "gangAction": ({"eye_angry": 90, "eyeblow_angry": 100, "mouth_sideways": 60, "mouth_open": 40}, False),
    "gangSkill": ({"eye_surprise": 50, "eyeblow_angry": 100, "mouth_open": 100, "mouth_corner_up": 70}, False),
}
VOWELS = [f"mouth_{vowel}" for vowel in "aiueon"]  # left to the lip sync
LEFT_ALONE = -1


def facial_settings(gang):
    def weights(shapes):
        return {"blendWeights": [LEFT_ALONE if name in VOWELS else shapes.get(name, 0)
                                 for name in gang.face.shape_names]}

    def preset(shapes, blinks):
        shut = shapes | {"eye_close_R": 100, "eye_close_L": 100, "eye_angry": 0}
        return ({"useDefault": True, "useBlinking": blinks, "useLipSynch": True, "faceDefault": weights(shapes)}
                | ({"faceEyeClosed": weights(shut)} if blinks else {}))
    return {"class": "FacialSettings", "charId": gang.id} | {state: preset(*each) for state, each in PRESETS.items()}
