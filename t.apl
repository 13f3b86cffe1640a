n←0
{}⎕FX'f;i' 'L1:''L1''' ':If n=2 ⋄ ÷0' '''if''' ':End' ':For i :In ⍳3' 'i ⋄ n←n+1' '÷n≠1' ':End'  '→(n=2)/L1'
f
n←2
→3
n←4
→7
