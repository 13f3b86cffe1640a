"""The gallery of the examples."""
from harness import TOP, ProgramTest


class GalleryTest(ProgramTest):
    def test_every_page_is_built_and_taken_down_again(self):
        pages = len(list((TOP / "examples/gallery").glob("*.apln")))
        output = self.run_script(f"""
            {{}}2 ⎕FIX'file://{TOP}/examples/gallery.apln' ⋄ Gallery.Open'{TOP}/examples/gallery'
            ∇ filled←Visit page;timer
              Gallery.Show page
              :For timer :In 'Timer'⎕WN'Gallery.form.page' ⋄ ⎕NQ timer'Timer' ⋄ :EndFor
              'Gallery.form'⎕WS'Event' 1001 1 ⋄ ⎕NQ'Gallery.form' 1001 ⍝ which ends the wait
              {{}}⎕DQ'Gallery.form'
              filled←0<≢⎕WN'Gallery.form.page'
            ∇
            +/Visit¨⍳{pages}""", env={"QT_QPA_PLATFORM": "offscreen", "QTWEBENGINE_DISABLE_SANDBOX": "1"})
        self.assertEqual(output.split(), [str(pages)])
