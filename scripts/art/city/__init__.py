"""The kit and the districts of the city and the trial stage. city_stage.py and trial_stage.py lay them out."""
