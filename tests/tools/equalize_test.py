"""Runs the program behind ./run as a user would: equalize_test.py PROGRAM."""
import array
import math
import os
import re
import resource
import shlex
import shutil
import signal
import subprocess
import sys
import tempfile
import unittest
import unittest.mock
from pathlib import Path

PROGRAM = sys.argv.pop(1)


class Equalize(unittest.TestCase):
    def setUp(self):
        self.folder = Path(self.enterContext(tempfile.TemporaryDirectory()))

    def make(self, name, effects, form="-b 24", rate=44100, channels=2):
        command = f"sox -V1 -R -n -r {rate} -c {channels} {form} {self.folder / name} synth 4 pinknoise {effects}"
        subprocess.run(command.split(), check=True)

    def run_on(self, *names):
        return subprocess.run([PROGRAM, *names], cwd=self.folder, capture_output=True, text=True)

    def test_the_result_is_as_loud_as_the_input_or_quieter_by_what_is_said_and_never_clips(self):
        gains = []
        self.make("bright.wav", "highpass 3000 norm -12")
        for level, message in (-30, "keeps the loudness"), (-0.1, "-1 dBFS"):
            self.make("dull.wav", f"lowpass -1 200 overdrive 40 lowpass 900 norm {level}")
            result = self.run_on("dull.wav", "bright.wav", "out.WAV")
            self.assertEqual((result.returncode, result.stderr), (0, ""))
            self.assertIn(message, result.stdout)
            samples = array.array("f", (self.folder / "out.WAV").read_bytes().split(b"data", 1)[1][4:])
            peak = 20 * math.log10(max(map(abs, samples)))
            self.assertTrue(level - 6 < peak < -0.99, peak)
            self.assertEqual(subprocess.run(["sox", self.folder / "out.WAV", "-n"], capture_output=True).stderr, b"")
            gains.append(float(re.search("Gain: (.*?) dB", result.stdout)[1]))
        quieter = float(re.search("is (.*?) dB quieter than dull.wav", result.stdout)[1])
        self.assertAlmostEqual(quieter, gains[0] - gains[1], delta=0.2)

    def test_in_a_terminal_the_progress_has_lines_of_its_own(self):
        self.make("bright.wav", "highpass 3000 norm -12")
        self.make("dull.wav", "lowpass 900 norm -12")
        command = f"{PROGRAM} dull.wav bright.wav out.wav"
        terminal = subprocess.run(["script", "-qec", command, "/dev/null"], cwd=self.folder, capture_output=True)
        for line in b"Analysing dull.wav 100 %", b"Analysing bright.wav 100 %", b"Bands:", b"Equalizing 100 %":
            self.assertIn(line + b"\r\n", terminal.stdout)

    def test_it_says_which_channels_it_keeps(self):
        for channels in 8, 12:
            self.make("many.wav", "", channels=channels)
            result = self.run_on("many.wav", "many.wav", "out.wav")
            self.assertEqual(result.returncode, 0)
            self.assertEqual("many.wav has 12 channels. Only the first 8 are kept." in result.stdout, channels == 12)

    def test_the_demonstration_works_beside_that_of_another_user(self):
        (self.folder / "veltrim-demonstration").touch()  # as useless as a folder without the right to write
        result = subprocess.run([PROGRAM], env={"TMPDIR": str(self.folder)}, capture_output=True, text=True)
        self.assertEqual((result.returncode, result.stderr), (0, ""))
        self.assertEqual(len(list(self.folder.glob("*/equalized.wav"))), 1)

    def test_an_old_result_stays_until_the_new_one_is_complete(self):
        self.make("a.wav", "")
        old, link = self.folder / "old.wav", self.folder / "out.wav"
        old.write_text("old")
        link.symlink_to("old.wav")
        files = set(self.folder.iterdir())
        limit_files = lambda: resource.setrlimit(resource.RLIMIT_FSIZE, (100000, 100000))  # fails like a full disk
        for options, status, start in [
            ({"preexec_fn": limit_files, "restore_signals": False}, 1, b"old"),
            ({}, 0, b"RIFF"),
        ]:
            result = subprocess.run([PROGRAM, "a.wav", "a.wav", "out.wav"], cwd=self.folder, capture_output=True, **options)
            self.assertEqual(result.returncode, status)
            self.assertEqual(old.read_bytes()[:4], start)
            self.assertEqual(set(self.folder.iterdir()), files)
        self.assertTrue(link.is_symlink())

    def test_an_interrupt_leaves_the_old_result_and_nothing_beside_it(self):
        self.make("a.wav", "")
        (self.folder / "out.wav").write_text("old")
        files = set(self.folder.iterdir())
        for moment in "fchmod", "fdatasync":  # the new file has begun; its last part goes to the disk
            command = f"strace -o /dev/null -e inject={moment}:signal=TERM {PROGRAM} a.wav a.wav out.wav"
            result = subprocess.run(command.split(), cwd=self.folder, capture_output=True)
            self.assertEqual(result.returncode, -signal.SIGTERM)
            self.assertEqual((self.folder / "out.wav").read_text(), "old")
            self.assertEqual(set(self.folder.iterdir()), files)

    def test_a_long_recording_is_in_memory_only_once(self):
        self.make("long.wav", "repeat 99")
        gives_back = os.environ.get("ASAN_OPTIONS", "") + ":quarantine_size_mb=0"  # what is freed, also with sanitizers
        with unittest.mock.patch.dict(os.environ, {"ASAN_OPTIONS": gives_back}):
            self.assertEqual(self.run_on("long.wav", "long.wav", "out.wav").returncode, 0)
        most = resource.getrusage(resource.RUSAGE_CHILDREN).ru_maxrss * 1024
        self.assertLess(most, 1.9 * (self.folder / "out.wav").stat().st_size)

    def test_it_says_what_is_wrong(self):
        self.make("a.wav", "")
        self.make("slow.flac", "", "-b 16", rate=8000)
        (self.folder / "large.wav").write_bytes(b"RF64" + (self.folder / "a.wav").read_bytes()[4:])
        self.make("a-law.wav", "", "-e a-law")
        (self.folder / "notes.txt").write_text("Dear diary " * 50)
        (self.folder / "full.wav").symlink_to("/dev/full")
        (self.folder / "song.opus").write_bytes(b"OggS" + bytes(200))
        (self.folder / "it's.m4a").write_bytes(bytes(4) + b"ftypM4A " + bytes(200))
        (self.folder / "aac.mp3").write_bytes(b"\xFF\xF1" + bytes(200))
        for names, reason, advises_ffmpeg in [
            (["a.wav", "a.wav", "./a.wav"], "one of the two recordings", False),
            (["a.wav", "a.wav", "missing/out.wav"], "No such file", False),
            (["a.wav", "a.wav", "full.wav"], "No space left", False),
            (["notes.txt", "a.wav", "out.wav"], "Unknown audio format", False),
            (["a-law.wav", "a.wav", "out.wav"], "format tag", True),
            (["song.opus", "a.wav", "out.wav"], "Unknown audio format", True),
            (["it's.m4a", "a.wav", "out.wav"], "Unknown audio format", True),
            (["aac.mp3", "a.wav", "out.wav"], "not an MP3 file", True),
            (["slow.flac", "a.wav", "out.wav"], "Could not load flac file", True),
            (["large.wav", "a.wav", "out.wav"], "not a RIFF", True),
        ]:
            result = self.run_on(*names)
            self.assertEqual(result.returncode, 1)
            self.assertIn(reason, result.stderr)
            _, _, advice = result.stderr.partition("convert it first: ")
            self.assertEqual(shlex.split(advice), ["ffmpeg", "-i", names[0], "converted.wav"] if advises_ffmpeg else [])
        self.assertEqual(self.run_on("--help").returncode, 0)

    def test_run_tells_what_it_can_do(self):
        script = Path(__file__).parents[2] / "run"
        result = subprocess.run([script, "--help"], env={"PATH": "/usr/bin:/bin"}, capture_output=True, text=True)
        self.assertEqual((result.returncode, result.stderr), (0, ""))
        self.assertIn("./run --install ", result.stdout)

    def test_run_builds_nothing_for_what_it_does_not_know(self):
        script = shutil.copy(Path(__file__).parents[2] / "run", self.folder)  # where there is nothing to build
        for arguments in ["--isntall"], ["a.wav"], ["a.wav", "b.wav"], ["--editor", "a.wav", "b.wav"]:
            result = subprocess.run([script, *arguments], capture_output=True, text=True)
            self.assertEqual((result.returncode, result.stdout), (2, ""))
            self.assertIn("./run --install ", result.stderr)

    @unittest.skipIf(os.geteuid(), "Only root can have been called by sudo.")
    def test_run_installs_nothing_into_the_home_of_root_for_another_user(self):
        script = shutil.copy(Path(__file__).parents[2] / "run", self.folder)
        environment = os.environ | {"SUDO_USER": "somebody", "VELTRIM_NO_SETUP": "1", "HOME": str(self.folder)}
        result = subprocess.run([script, "--install"], env=environment, capture_output=True, text=True)
        self.assertEqual(result.returncode, 1)
        self.assertIn("without sudo", result.stderr)

    def fake_cmake(self):
        """A copy of ./run, and the settings with which it calls a cmake that can't work twice at the same time."""
        script = shutil.copy(Path(__file__).parents[2] / "run", self.folder)
        cmake = self.folder / "bin/cmake"
        cmake.parent.mkdir()
        cmake.write_text(f"""#!/bin/sh -e
            cd {self.folder}
            mkdir busy
            sleep 0.1
            rmdir busy
            mkdir -p build/run/tools
            ln -sf /bin/true build/run/tools/equalize""")
        cmake.chmod(0o755)
        return script, os.environ | {"PATH": f"{cmake.parent}:{os.environ['PATH']}", "VELTRIM_NO_SETUP": "1"}

    def test_run_builds_once_at_a_time(self):
        script, environment = self.fake_cmake()
        calls = [subprocess.Popen([script], env=environment, stderr=subprocess.DEVNULL) for _ in range(4)]
        self.assertEqual([call.wait() for call in calls], [0] * 4)

    @unittest.skipIf(os.geteuid(), "Only root can be another user.")
    def test_run_takes_what_another_user_has_built(self):
        script, environment = self.fake_cmake()
        self.folder.chmod(0o755)
        for reason, status in ("isn't built yet", 1), ("may be older", 0):
            result = subprocess.run([script], env=environment, user="nobody", capture_output=True, text=True)
            self.assertEqual(result.returncode, status)
            self.assertIn(reason, result.stderr)
            subprocess.run([script], env=environment, check=True)


unittest.main()
